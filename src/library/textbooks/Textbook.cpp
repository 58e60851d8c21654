#include "library/textbooks/Textbook.h"

const QList<Textbook> &Textbook::all()
{
    static const QStringList tuwaCharpter{"图瓦练习曲", "附录-手指练习（双手并用）", "24条大调和小调音阶"};
    static const QStringList saloCharpter{"识别音符的初步练习",
                                          "固定位置的五指练习",
                                          "大指移位练习",
                                          "音域超过一个八度的练习",
                                          "带有低音谱表的练习",
                                          "带有升、降符号的练习",
                                          "其他简易调的练习",
                                          "带休止符的乐曲练习",
                                          "训练快速的练习",
                                          "带装饰音及不带装饰音的旋律练习",
                                          "切分"};
    static const QStringList saifuoCharpter{"使用手指灵活、独立、有力和用力均匀的预备练习", "为专门练习打好基础的高级练习",
                                            "大拇指从其他指下穿过"};
    static const QStringList ChinaMusicCharpter{"一级曲目", "二级曲目"};
    static const QStringList CentreMusicCharpter{"一级曲目", "二级曲目", "三级曲目", "四级曲目", "五级曲目", "六级曲目"};
    static const QList<Textbook> books{
        {"韦伦斯一", "马提·韦伦斯钢琴练习曲一", "韦伦斯一", "马提·韦伦斯", "welunse1", 1},
        {"韦伦斯二", "马提·韦伦斯钢琴练习曲二", "韦伦斯二", "马提·韦伦斯", "welunse2", 2},
        {"韦伦斯三", "马提·韦伦斯钢琴练习曲三", "韦伦斯三", "马提·韦伦斯", "welunse3", 6},
        {"图瓦练习曲", "欧瑞克·图瓦钢琴练习曲", "图瓦练习曲", "图瓦", "tuwa", 3, tuwaCharpter},
        {"萨洛尼599", "萨洛尼599钢琴练习曲", "萨洛尼599", "萨洛尼", "salony", 4, saloCharpter},
        {"塞弗", "塞弗钢琴练习曲", "塞弗", "塞弗", "saifu", 5, saifuoCharpter},
        {"初级曲目", "简单易上手的钢琴曲", "初级曲目", NoAuthor, "simple"},
        {"中国音协全国钢琴考级演奏曲目", "中国音协全国钢琴考级演奏曲", "音协考级", NoAuthor, "graded", 7, ChinaMusicCharpter,
         true},
        {"中央音乐学院钢琴考级教程演奏曲目", "中央音乐学院钢琴考级教程演奏曲", "央院考级", NoAuthor, "centre", 8,
         CentreMusicCharpter, true},
    };
    return books;
}
