#include "Catalogue.h"

namespace music {

std::vector<QString> ownPieces()
{
    return {
        R"(水乡; 琴房; 2026; 1; asian-pop; village
meter=3/4 tempo=92
R !mp! (G4A2)|(c4A2)|(G2E2D2)|C6|(E4G2)|(A4G2)|(E2D2C2)|D6|!mf! (G4A2)|(c4d2)|(e2d2c2)|A6|!mp! (c4A2)|(G4E2)|D2E2D2|C6
L !p! [cg]6|[Ae]6|[cg]6|[ce]6|[ce]6|[fa]6|[cg]6|[Gd]6|!mp! [cg]6|[ca]6|[Ae]6|[Fc]6|!p! [Fc]6|[cg]6|[Gd]6|[CG]6)",

        R"(庙会; 琴房; 2026; 2; asian-pop,pop-hits; gong
key=2 meter=2/4 tempo=108 unit=16
def D D2A2d2A2
def G G2d2b2d2
def A A2e2a2e2
def B B2f2b2f2
R !f! A2(BAF2)A2|B2(dBA4)|A2(BAF2)E2|D2(EF)E4|A2(BAF2)A2|d2(edB4)|A2(BAF2)E2|>D4>D4|!mp! .d2.d2.e2.d2|B2A2B4|.d2.d2.e2.f2|e2(dBA4)
R B2(Bd)B2A2|F2A2F4|!mp<! E2(EFA2)F2|E2(DE)D4|!f! =1-7|d4>D4
L !mf! $D|$G|$D|$A|$D|$B|$D|D2A2>D4|!p! $G|$B|$D|$A|$G|$D|!p<! $A|D2A2d4|!mf! =1-7|D2A2>D4)",

        R"(竹林听雨; 琴房; 2026; 3; asian-pop,autoplay; bamboo
key=1 tempo=72
def G *Gdgb
def E *EBeg
def D *DAda
def C *CGce
def A *Aeac'
R !p! z8|z8|(B3AG2E2)|D6EG|(A3GA2B2)|d8|!mp! (e3dB2A2)|G2(AB)A4|(B2dBA2GE)|D8
R !mp<! d/e/g/e/ d/B/A/B/ d4|e/g/a/g/ e/d/B/d/ e4|!mf>! g/a/b/a/ g/e/d/e/ g2e2|d/B/A/G/ E/G/A/B/ d4|!p! =3-9|G8|!pp! g8
L !pp! $G$G|$G$E|$G$E|$G$G|$D$D|$G$D|!p! $C$G|$E$D|$G$A|$D$D|$G$G|$C$C|$E$C|$D$D|!pp! =3-9|$G$G|*[Gdg]8)",

        R"(像素小镇; 琴房; 2026; 3; games,pop-hits; pixels
tempo=144
def C .C.G.e.G
def G .G.d.f.d
def F .F.c.a.c
def A .A.e.c'.e
R !mf! .G2ceg2ec|.d2Bdf2dB|.c2ega2ge|f2edc2BG|.G2ceg2ec|.d2Bdf2dB|c2ecd2Bd|c4>c4|!mp! a2aeaec'b|a2fca2gf|g2gegec'2|b2agd2ef
R a2aeaec'b|a2fca2gf|!mp<! g/a/g/e/ g/a/g/e/ c'/b/c'/g/ e/g/c'/e'/|d'/b/g/d/ B/d/g/b/ d'2z2|!f! =1-7|c2g2>c'4
L !mp! $C$C|$G$G|$C$A|$F$G|$C$C|$G$G|$C$G|.C.G.e.G>C4|!p! $A$A|$F$F|$C$C|$G$G|$A$A|$F$F|!p<! $C$C|$G$G|!mf! =1-7|.C2.G2>C4)",
    };
}

}
