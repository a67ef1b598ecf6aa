// Writes pravik/common/fonts/selection/dictionaryData.ts: what is known of the fonts that documents ask for and that
// may not be here. Run it by hand after a change of the table.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './install.mjs';

// One font a row: its names, of which each may stand for the others, and behind "~" a name of another row whose fonts may
// stand for them too, though their lines have another height; PANOSE; the first word of its code pages; the average width
// of running text; ascent, descent and gap of a line as office programs set it; weight and width class where they are not
// 400 and 5. Measures count from an em of 2048; 0 is unknown. Lines of Chinese, Japanese and Korean fonts are 30 % higher
// there than the fonts say, half of it above and half below.
const table = `
Arial, Helvetica, Helvetica Neue, Arimo, Liberation Sans, Nimbus Sans, Nimbus Sans L, Albany, FreeSans, Arial CE, Arial CYR, Arial Greek, Arial TUR, Arial Baltic, Arial Unicode MS, Microsoft Sans Serif, MS Sans Serif, Swiss, Roboto | 020B0604020202020204 | 1FF | 904 | 1854 434 67
Arial Narrow, Helvetica Narrow, Helvetica Condensed, Liberation Sans Narrow, Nimbus Sans Narrow | 020B0606020202030204 | 9F | 742 | 1916 434 0 | 400 3
Arial Black | 020B0A04020102020204 | 9F | 1100 | 2254 634 0 | 900 5
Times New Roman, Times, Tinos, Liberation Serif, Nimbus Roman, Nimbus Roman No9 L, Thorndale, FreeSerif, Times New Roman CE, Times New Roman CYR, Times New Roman Greek, Times New Roman TUR, Times New Roman Baltic, MS Serif, Roman, Tms Rmn | 02020603050405020304 | 1FF | 822 | 1825 443 87
Courier New, Courier, Cousine, Liberation Mono, Nimbus Mono, Nimbus Mono L, Nimbus Mono PS, Cumberland, FreeMono, Courier New CE, Courier New CYR, Fixedsys, Terminal | 02070309020205020404 | 1FF | 1229 | 1705 615 0
Calibri, Carlito, Calibri Light | 020F0502020204030204 | 19F | 836 | 1950 550 0
Cambria, Caladea | 02040503050406030204 | 19F | 876 | 1946 455 0
Cambria Math, STIX Two Math, STIX Math, Asana-Math, Latin Modern Math | 05040503050406030204 | 9F | 876 | 1946 455 0
Georgia, Gelasio | 02040502050405020303 | 9F | 902 | 1878 449 0
Verdana, DejaVu Sans, Bitstream Vera Sans, Geneva, Lucida Sans Unicode, Lucida Sans, Lucida Grande | 020B0604030504040204 | 19F | 1042 | 2059 430 0
Tahoma | 020B0604030504040204 | 101FF | 911 | 2049 423 0
Segoe UI, Selawik | 020B0502040204020203 | 1FF | 907 | 2210 514 0
Open Sans, Noto Sans, Droid Sans | 020B0606030504020204 | 19F | 957 | 2189 600 0
Trebuchet MS | 020B0603020202020204 | 9F | 929 | 1923 455 0
Comic Sans MS, Comic Relief, Comic Neue | 030F0702030302020204 | 9F | 960 | 2257 597 0
Consolas, Inconsolata | 020B0609020204030204 | 19F | 1126 | 1884 514 0
Lucida Console, Monaco, Menlo, Andale Mono, DejaVu Sans Mono | 020B0609040504020204 | 9F | 1233 | 1616 432 0
Candara | 020E0502030303020204 | 19F | 0 | 1950 550 0
Corbel | 020B0503020204020204 | 19F | 0 | 1950 550 0
Constantia | 02030602050306030303 | 19F | 0 | 1950 550 0
Palatino Linotype, Palatino, URW Palladio L | 02040502050505030304 | 19F | 0 | 2152 611 0
Book Antiqua ~ Palatino Linotype | 02040502050505030304 | 19F | 0 | 1968 578 0
Garamond, EB Garamond | 02020404030301010803 | 9F | 794 | 1765 539 0
Century Schoolbook, New Century Schoolbook, Century | 02040604050505020304 | 9F | 0 | 2019 443 0
Bookman Old Style, Bookman | 02050604050505020204 | 9F | 0 | 1927 477 0
Century Gothic, Avant Garde, ITC Avant Garde Gothic | 020B0502020202020204 | 9F | 0 | 2059 451 0
Franklin Gothic Medium, Franklin Gothic Book | 020B0603020102020204 | 9F | 0 | 1876 446 0
Gill Sans MT, Gill Sans, Gill Sans Nova | 020B0502020104020203 | 9F | 0 | 1898 478 0
Tw Cen MT | 020B0602020104020603 | 9F | 0 | 1749 481 0
Rockwell | 02060603020205020403 | 9F | 0 | 1950 446 0
Impact | 020B0806030902050204 | 9F | 0 | 2066 432 0 | 900 3
Sylfaen | 010A0502050306030303 | 9F | 0 | 2077 610 0
Aptos, Aptos Light | 020B0004020202020204 | 9F | 0 | 1917 584 0
Aptos Display ~ Aptos | 020B0004020202020204 | 9F | 0 | 1917 582 0
Aptos Narrow ~ Aptos | 020B0004020202020204 | 9F | 0 | 1917 582 0
Aptos Serif | 02020604070405020304 | 9F | 0 | 2089 635 0
Aptos Mono | 020B0009020202020204 | 9F | 0 | 1917 582 0
Bierstadt | 020B0004020202020204 | 9F | 0 | 1964 596 0
Tenorite | 020B0004020202020204 | 9F | 0 | 1960 596 0
Grandview | 020B0004020202020204 | 9F | 0 | 2113 642 0
Seaford | 020B0004020202020204 | 9F | 0 | 2235 679 0
Arial Nova | 020B0504020202020204 | 9F | 0 | 1901 577 0
Avenir Next LT Pro | 020B0504020202020204 | 9F | 0 | 1904 578 0
Optima, Humnst777 BT | 020B0502050508020304 | 9F | 880 | 0 0 0
Symbol, Standard Symbols L, Standard Symbols PS | 05050102010706020507 | 80000000 | 0 | 2059 450 0
Wingdings | 05000000000000000000 | 80000000 | 0 | 1841 432 0
Wingdings 2 | 05020102010507070707 | 80000000 | 0 | 1727 432 0
Wingdings 3 | 05040102010807070707 | 80000000 | 0 | 1900 430 0
ZapfDingbats, Zapf Dingbats, ITC Zapf Dingbats, Monotype Sorts | 05000000000000000000 | 80000000 | 0 | 1841 432 0
Webdings | 05030102010509060703 | 80000000 | 0 | 1638 410 0
Traditional Arabic ~ Simplified Arabic | 02020603050405020304 | 41 | 0 | 2219 996 0
Simplified Arabic, Arabic Typesetting, Sakkal Majalla, Noto Naskh Arabic | 02020603050405020304 | 41 | 0 | 0 0 0
David, Miriam, Aharoni, Gisha, FrankRuehl, Levenim MT, Narkisim | 020E0502060401010101 | 21 | 0 | 0 0 0
Cordia New ~ Browallia New | 020B0304020202020204 | 10001 | 0 | 1930 909 0
Angsana New ~ Browallia New | 020B0304020202020204 | 10001 | 0 | 1881 886 0
Leelawadee UI ~ Browallia New | 020B0304020202020204 | 10001 | 0 | 2214 520 0
Browallia New, Leelawadee, TH Sarabun New, TH SarabunPSK, KodchiangUPC, LilyUPC, DilleniaUPC, CordiaUPC, AngsanaUPC, Noto Sans Thai | 020B0304020202020204 | 10001 | 0 | 0 0 0
Nirmala UI ~ Mangal | 020B0502040204020203 | 1 | 0 | 2220 500 0
Mangal, Aparajita, Kokila, Utsaah, Kruti Dev 010, Noto Sans Devanagari | 020B0502040204020203 | 1 | 0 | 0 0 0
SimSun, 宋体, NSimSun, 新宋体, SimHei, 黑体, KaiTi, 楷体, 华文楷体, FangSong, 仿宋, 仿宋_GB2312, 楷体_GB2312, LiSu, 隶书, YouYuan, 幼圆, STSong, 华文宋体, STKaiti, Droid Sans Fallback | 02010600030101010101 | 40001 | 0 | 2067 595 0
DengXian, 等线, DengXian Light, 等线 Light | 02010600030101010101 | 4000F | 0 | 2067 595 0
Microsoft YaHei, 微软雅黑, Microsoft YaHei UI | 020B0503020204020204 | 4009F | 0 | 2572 941 0
MingLiU, 細明體, PMingLiU, 新細明體, MingLiU_HKSCS, DFKai-SB, 標楷體 | 02020500000000000000 | 100001 | 0 | 1945 717 0
Microsoft JhengHei, 微軟正黑體, Microsoft JhengHei UI | 020B0604030504040204 | 100009 | 0 | 2589 953 0
MS Mincho, ＭＳ 明朝, MS PMincho, ＭＳ Ｐ明朝 | 02020600040205080304 | 20000 | 0 | 2067 595 0
MS Gothic, ＭＳ ゴシック, MS PGothic, ＭＳ Ｐゴシック, MS UI Gothic | 020B0600070205080204 | 20000 | 0 | 2067 595 0
Yu Mincho, 游明朝, Yu Mincho Light, 游明朝 Light | 02020400000000000000 | 2009F | 0 | 0 0 0
Yu Gothic, 游ゴシック, Yu Gothic Light, 游ゴシック Light ~ Meiryo | 020B0400000000000000 | 2009F | 0 | 2419 1007 0
Meiryo, メイリオ, Hiragino Kaku Gothic Pro, ヒラギノ角ゴ Pro W3 | 020B0400000000000000 | 2009F | 0 | 0 0 0
Malgun Gothic, 맑은 고딕 | 020B0503020000020004 | 80001 | 0 | 2638 904 0
Batang, 바탕, BatangChe, 바탕체, Gulim, 굴림, GulimChe, 굴림체, Dotum, 돋움, DotumChe, 돋움체, Gungsuh, 궁서 | 02030600000101010101 | 80000 | 0 | 2067 595 0
`;

/**
 * The trim drops the line breaks at both ends of the table, which would otherwise become empty
 * rows without measures and make the parsing below throw. A row's place in this array is the
 * number that names refer to it by, so the order must stay the same until the records are written.
 */
const fonts = table
  .trim()
  .split('\n')
  .map((row) => {
    // Most rows have five fields and take the regular classes by default; Arial Narrow has a
    // sixth, "400 3". The separator includes its spaces.
    const [named, panose, codePages, average, line, classes = '400 5'] = row.split(' | ');
    // "Book Antiqua ~ Palatino Linotype" gives like = "Palatino Linotype", which becomes the row's
    // design. Without "~", like is undefined and the row's first name is the design, so Helvetica
    // and Arimo both come under Arial.
    const [names, like] = named.split(' ~ ');
    const [weight, width] = classes.split(' ').map(Number);
    const [ascent, descent, gap] = line.split(' ').map(Number);
    // PANOSE's 20 hex digits become 10 bytes, and code pages are read as hex: 1FF is 511. The
    // table writes descents as positive numbers, but the record wants them below the baseline, so
    // Arial's line becomes 1854, -434, 67.
    return {
      names: names.split(', '),
      design: like ?? names.split(', ')[0],
      panose: Buffer.from(panose, 'hex'),
      codePages: Number.parseInt(codePages, 16),
      average: Number(average),
      line: [ascent, -descent, gap],
      weight,
      width,
    };
  });

/**
 * Pieces are joined in the order they are pushed: ASCII names, first-letter table, other names,
 * font records. Nothing in the data marks where a part begins, so a reader has to follow the same
 * order and the counts.
 */
const parts = [];
/**
 * Four bytes, lowest first. The unsigned shift turns -1 into FF FF FF FF, where writeUInt32LE
 * would throw on a negative number, and leaves 80000000 as it is.
 */
const long = (value) => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32LE(value >>> 0);
  return bytes;
};
/**
 * Keeps the low 16 bits, so negative numbers come out in two's complement: -434 becomes FE4E,
 * written as 4E FE.
 */
const short = (value) => long(value & 0xffff).subarray(0, 2);
/**
 * The length counts UTF-8 bytes, not characters, and leaves out its own four bytes. An empty text
 * is thus four zero bytes.
 */
const text = (value) => {
  const bytes = Buffer.from(value, 'utf8');
  return Buffer.concat([long(bytes.length), bytes]);
};

/** A font-selection record: these fonts have no file, and of their names only that of the design. */
function record({ design, panose, codePages, average, line, weight, width }) {
  // PANOSE family 2 is Latin text, and 9 as its fourth digit means monospaced. Courier New, 02 07
  // 03 09, gives 1; Arial, 02 0B 06 04, gives 0.
  const isFixed = Number(panose[0] === 2 && panose[3] === 9);
  // The position alone tells what a field is, so none can be added, dropped or resized without the
  // reader changing too. PANOSE is preceded by its length, 10. Apart from the design's letters the
  // fields take 88 bytes; with "Arial" they take 93.
  const fields = Buffer.concat([
    ...[text(design), long(0), text('')],
    ...[0, 0, 0, isFixed, panose.length].map(long),
    panose,
    ...[0, 0, 0, 0, codePages, 0].map(long),
    ...[weight, width, 0, 0, average, ...line, 0, 0, 0].map(short),
  ]);
  // Unlike the length in text, this one includes its own four bytes: 93 + 4 = 97 for the Arial
  // row.
  return Buffer.concat([long(fields.length + 4), fields]);
}

/**
 * Sixteen bytes for each name: the row's place in fonts, then three times -1, written as FF FF FF
 * FF.
 */
const indexes = (font) => [font, -1, -1, -1].map(long);
/**
 * The sort and the first-letter table both go by this key, so they can't disagree about where a
 * letter begins.
 */
const firstByte = ({ name }) => name.toLowerCase().charCodeAt(0);
/**
 * Each name gets an entry of its own, and the names of one row share its index: Arial and Arimo
 * both point to 0, Arial Narrow to 1.
 */
const names = fonts.flatMap((font, index) => font.names.map((name) => ({ name, index })));
/**
 * One character outside printable ASCII is enough to move a name to the other list: "等线 Light"
 * goes there, "DengXian Light" stays.
 */
const isAscii = ({ name }) => /^[\x20-\x7e]*$/.test(name);
/**
 * Only the first letter counts. The sort is stable, so names with the same letter keep the table's
 * order (Arial, Arimo, Albany) and form one block, which has to be searched from its start to its
 * end. That is why the table below needs just one position for each byte; bytes that begin no name
 * get -1.
 */
const ascii = names.filter(isAscii).sort((one, other) => firstByte(one) - firstByte(other));
const unicode = names.filter((entry) => !isAscii(entry));

parts.push(long(ascii.length));
// These names are pure ASCII, so their number of characters is also their number of bytes. Arial
// takes 4 + 5 + 16 = 25 bytes.
for (const { name, index } of ascii) parts.push(long(name.length), Buffer.from(name, 'latin1'), ...indexes(index));
// Where the names of each first letter begin, capital or small.
for (let byte = 0; byte < 256; byte++)
  parts.push(
    long(ascii.findIndex((entry) => firstByte(entry) === String.fromCharCode(byte).toLowerCase().charCodeAt(0))),
  );
parts.push(long(unicode.length));
// UTF-16 takes two bytes for each unit that name.length counts, and the length is given in bytes:
// 宋体 has 4. These names stay in the table's order and have no first-letter table.
for (const { name, index } of unicode)
  parts.push(long(2 * name.length), Buffer.from(name, 'utf16le'), ...indexes(index));
// Must come from the same array, in the same order, as the indexes written with the names.
parts.push(long(fonts.length), ...fonts.map(record));

const base64 = Buffer.concat(parts).toString('base64');
/**
 * The last piece may be shorter. Base64 has neither quotes nor backslashes, so each piece can
 * stand between single quotes unescaped; the generated module joins them again.
 */
const lines = base64.match(/.{1,108}/g).map((line) => `  '${line}',`);
writeFileSync(
  join(root, 'pravik/common/fonts/selection/dictionaryData.ts'),
  `// Made by scripts/build-font-dictionary.mjs.\nexport const dictionaryData = [\n${lines.join('\n')}\n].join('');\n`,
);
