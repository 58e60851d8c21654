// Older forms of ZipHelper, which nothing calls.
#include "webapi/ZipHelper.h"

#include <bzlib.h>

#include <memory>
#include <numeric>
#include <stdexcept>

namespace QK::Helper {

namespace {

constexpr int TarBlock = 512;

// The result is complete before this call, so wiping data can't reach it. The callers throw before
// they get here, so after a failure data still has its contents.
QByteArray cleared(QByteArray result, QByteArray &data, bool isClearData)
{
    if (isClearData)
        data.fill(0);
    return result;
}

using Operation = QByteArray (*)(QByteArray &, bool);

// The flag true makes pack wipe the UTF-8 copy. The packed bytes are wiped only after the Base64
// text has been made from them.
QString packed(const QString &text, Operation pack)
{
    QByteArray plain = text.toUtf8(), bytes = pack(plain, true);
    const QString base64 = QString::fromLatin1(bytes.toBase64());
    bytes.fill(0);
    return base64;
}

// The strict option makes a foreign character an error; by default Qt would skip it and decode the
// rest.
QString unpacked(const QString &text, Operation unpack)
{
    auto bytes = QByteArray::fromBase64Encoding(text.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
    if (!bytes)
        throw std::invalid_argument("no Base64");
    QByteArray plain = unpack(*bytes, true);
    const QString result = QString::fromUtf8(plain);
    plain.fill(0);
    return result;
}

}

QByteArray ZipHelper::TarCompress(QByteArray &data, bool isClearData)
{
    QByteArray header(TarBlock, '\0');
    // Replaces as many bytes as it puts in, so the header stays 512 bytes long. Bytes not written
    // stay zero and end the text fields.
    const auto put = [&](int at, const QByteArray &text) { header.replace(at, text.size(), text); };
    const auto octal = [](qint64 number, int digits) { return QByteArray::number(number, 8).rightJustified(digits, '0'); };
    put(0, "data");
    put(100, octal(0644, 7)); // mode, owner, group, size, time
    put(108, octal(0, 7));
    put(116, octal(0, 7));
    // Eleven octal digits: 1000 bytes give 00000001750.
    put(124, octal(data.size(), 11));
    put(136, octal(0, 11));
    put(148, "        "); // the checksum counts as blanks
    put(156, "0");        // a plain file
    put(257, "ustar");
    put(263, "00");
    // Summed as unsigned bytes, because char may be signed. Six digits and a zero byte replace
    // seven of the eight blanks; the last blank stays.
    put(148, octal(std::accumulate(header.begin(), header.end(), 0, [](int sum, char c) { return sum + uchar(c); }), 6) + '\0');

    // Whole blocks, and two empty ones at the end
    const QByteArray rest((TarBlock - data.size() % TarBlock) % TarBlock + 2 * TarBlock, '\0');
    // For 3 bytes of data: 512 of header, 3 of data, 509 to fill the block and 1024 at the end,
    // 2048 in all. Data of exactly 512 bytes needs no filling.
    return cleared(header + data + rest, data, isClearData);
}

QByteArray ZipHelper::TarDeCompress(QByteArray &data, bool isClearData)
{
    bool isNumber = false;
    const qint64 size = data.mid(124, 11).toLongLong(&isNumber, 8);
    // Input too short for a header fails at the number, as mid then gives nothing. The last test
    // is needed because mid would quietly return fewer bytes than the header promises.
    if (!isNumber || data.mid(257, 5) != "ustar" || size < 0 || size > data.size() - TarBlock)
        throw std::runtime_error("no tar archive, or a damaged one");
    return cleared(data.mid(TarBlock, size), data, isClearData);
}

QByteArray ZipHelper::BZipCompress(QByteArray &data, bool isClearData)
{
    // The same limit as in BZipDeCompress, so what is packed here isn't too large to unpack there.
    if (data.size() > MaxUnpacked)
        throw std::invalid_argument("too much to pack");
    // The library asks for one percent and 600 bytes more than the input.
    QByteArray out(data.size() + data.size() / 100 + 601, Qt::Uninitialized);
    // Goes in as the room in out and comes back as the bytes written. The 1 in 601 makes up for
    // the rounded division: 150 bytes get 752, where 751.5 are asked for.
    auto length = unsigned(out.size());
    if (BZ2_bzBuffToBuffCompress(out.data(), &length, const_cast<char *>(data.constData()), unsigned(data.size()), 9, 0, 0)
        != BZ_OK)
        throw std::runtime_error("bzip2 failed");
    out.truncate(length);
    return cleared(out, data, isClearData);
}

QByteArray ZipHelper::BZipDeCompress(QByteArray &data, bool isClearData)
{
    bz_stream stream{};
    if (BZ2_bzDecompressInit(&stream, 0, 0) != BZ_OK)
        throw std::bad_alloc();
    // Made only after a successful start; it frees the library's state on return and on each throw
    // below. The stream itself lies on the stack.
    std::unique_ptr<bz_stream, decltype(&BZ2_bzDecompressEnd)> end(&stream, &BZ2_bzDecompressEnd);
    stream.next_in = const_cast<char *>(data.constData());
    stream.avail_in = unsigned(std::min(qint64(data.size()), MaxUnpacked));
    QByteArray out, block(1 << 16, Qt::Uninitialized);
    for (int state = BZ_OK; state != BZ_STREAM_END;) {
        stream.next_out = block.data();
        stream.avail_out = unsigned(block.size());
        state = BZ2_bzDecompress(&stream);
        // Input used up with room left in the block means that the stream stops before its end.
        // Without this test the loop would never finish, for empty input too. A full block may
        // have more waiting, so it goes round again.
        const bool isCutOff = state == BZ_OK && stream.avail_in == 0 && stream.avail_out > 0;
        out.append(block.constData(), block.size() - stream.avail_out);
        // Tested after each block, so out passes the limit by at most 65536 bytes before this
        // throws.
        if ((state != BZ_OK && state != BZ_STREAM_END) || isCutOff || out.size() > MaxUnpacked)
            throw std::runtime_error("no bzip2 stream, a damaged one, or too large");
    }
    return cleared(out, data, isClearData);
}

// The overloaded name resolves to the form on bytes, the one that fits Operation.
QString ZipHelper::GZipCompress(const QString &text) { return packed(text, GZipCompress); }
QString ZipHelper::GZipDeCompress(const QString &text)
{
    // The form on bytes returns an optional and so doesn't fit Operation; the lambda unwraps it.
    return unpacked(text, [](QByteArray &data, bool isClearData) {
        return GZipDeCompress(data, isClearData).value(); // throws for what is no gzip
    });
}
QString ZipHelper::ZipCompress(const QString &text) { return packed(text, ZipCompress); }
QString ZipHelper::ZipDeCompress(const QString &text) { return unpacked(text, ZipDeCompress); }
QString ZipHelper::TarCompress(const QString &text) { return packed(text, TarCompress); }
QString ZipHelper::TarDeCompress(const QString &text) { return unpacked(text, TarDeCompress); }
QString ZipHelper::BZipCompress(const QString &text) { return packed(text, BZipCompress); }
QString ZipHelper::BZipDeCompress(const QString &text) { return unpacked(text, BZipDeCompress); }

}
