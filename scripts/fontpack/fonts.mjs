// What the font pack holds, in the order in which equally good fonts are taken, and in which fonts are asked for a
// character that the one in hand lacks.

/** The faces of a family, by the ending of their file's name in the pack. */
const four = ['Regular', 'Bold', 'Italic', 'BoldItalic'];
const two = ['Regular', 'Bold'];

/** How the npm packages name the folders of these faces. */
const googleFolders = {
  Regular: '400Regular',
  Bold: '700Bold',
  Italic: '400Regular_Italic',
  BoldItalic: '700Bold_Italic',
};

/** A family of an npm package. `panose` classifies one that does not do so itself, or not as it is used here. */
function google(name, styles, office, panose) {
  const source = `@expo-google-fonts/${name.toLowerCase().replaceAll(' ', '-')}`;
  const file = name.replaceAll(' ', '');
  return {
    name,
    office,
    panose,
    npm: source,
    faces: Object.fromEntries(
      styles.map((style) => [style, `${googleFolders[style]}/${file}_${googleFolders[style]}.ttf`]),
    ),
  };
}

/** One whose package is large, and is installed for the pack alone. */
const aside = (name) => ({ ...google(name, ['Regular']), version: '0.4.3' });

/** A family of a Debian package; `files` holds the path under /usr/share, with % for the style. */
const debian = (source, name, styles, files, office) => ({
  name,
  office,
  debian: source,
  faces: Object.fromEntries(styles.map((style) => [style, `usr/share/${files.replace('%', style)}`])),
});

/** Classifies a font as symbols: it has letters, but no text shall be set in it unless asked for. */
const onlyIfAskedFor = '05040503050406030204';

const noto = (script, styles = two, kind = 'Sans', panose = undefined) =>
  google(`Noto ${kind} ${script}`, styles, undefined, panose);

/** Of scripts that few documents have. */
const rareNoto = (name, styles = ['Regular']) => ({
  ...debian('fonts-noto-core', name, styles, `fonts/truetype/noto/${name.replaceAll(' ', '')}-%.ttf`),
  panose: onlyIfAskedFor,
});

/** The widths of Cambria, in thousandths of the em: later versions of its free counterpart have left them. */
const cambriaWidths = Object.fromEntries(
  `A623 B611 C563 D662 E575 F537 G611 H687 I324 J307 K629 L537 M815 N681 O653 P568 Q653 R621 S496 T593 U648 V604 W921
   X571 Y570 Z538 a488 b547 c441 d555 e488 f303 g494 h552 i278 j266 k524 l271 m832 n558 o531 p556 q547 r414 s430 t338
   u552 v504 w774 x483 y504 z455 0554 1554 2554 3554 4554 5554 6554 7554 8554 9554`
    .split(/\s+/)
    .map((entry) => [entry[0], Number(entry.slice(1))]),
);

/**
 * `office` is the usual office font whose widths the family has: it stands in for it, and lists show it under that name.
 * `instead` lists larger families for machines without Debian's packages. One that `isLast` is listed with what all before
 * it lack: each page loads that list. Of one that `isRest`, the pack has nothing but that.
 */
export const families = [
  google('Arimo', four, 'Arial'),
  google('Tinos', four, 'Times New Roman', '02020603050405020304'),
  google('Cousine', four, 'Courier New'),
  google('Carlito', four, 'Calibri'),
  { ...google('Caladea', four, 'Cambria'), widths: { Regular: cambriaWidths } },
  google('Gelasio', four, 'Georgia', '02040502050405020303'),
  google('Comic Relief', two, 'Comic Sans MS'),
  debian(
    'fonts-liberation',
    'Liberation Sans Narrow',
    four,
    'fonts/truetype/liberation/LiberationSansNarrow-%.ttf',
    'Arial Narrow',
  ),
  noto('Arabic', two, 'Naskh'),
  noto('Devanagari'),
  noto('Bengali'),
  noto('Gurmukhi'),
  noto('Gujarati'),
  noto('Oriya'),
  noto('Tamil'),
  noto('Telugu'),
  noto('Kannada'),
  noto('Malayalam'),
  noto('Sinhala'),
  noto('Thai'),
  noto('Lao'),
  noto('Khmer'),
  noto('Myanmar'),
  noto('Ethiopic'),
  {
    ...debian(
      'fonts-droid-fallback',
      'Droid Sans Fallback',
      ['Regular'],
      'fonts-droid-fallback/truetype/DroidSansFallback.ttf',
    ),
    instead: ['Noto Sans SC', 'Noto Sans KR'].map(aside),
  },
  noto('Symbols 2', ['Regular']),
  noto('Symbols', two),
  google('Noto Emoji', ['Regular']),
  google('STIX Two Math', ['Regular'], 'Cambria Math', onlyIfAskedFor),
  // Nearly the widths of Verdana, and many characters that the others lack.
  {
    name: 'DejaVu Sans',
    office: 'Verdana',
    npm: 'dejavu-fonts-ttf',
    faces: {
      Regular: 'ttf/DejaVuSans.ttf',
      Bold: 'ttf/DejaVuSans-Bold.ttf',
      Italic: 'ttf/DejaVuSans-Oblique.ttf',
      BoldItalic: 'ttf/DejaVuSans-BoldOblique.ttf',
    },
  },
  noto('Tibetan', two, 'Serif', onlyIfAskedFor),
  noto('Thaana', two, 'Sans', onlyIfAskedFor),
  noto('Syriac', two, 'Sans', onlyIfAskedFor),
  noto('Mongolian', ['Regular'], 'Sans', onlyIfAskedFor),
  noto('Cherokee', two, 'Sans', onlyIfAskedFor),
  noto('Canadian Aboriginal', two, 'Sans', onlyIfAskedFor),
  // Letters that few languages have, and new signs of currencies.
  rareNoto('Noto Sans', four),
  rareNoto('Noto Serif', four),
  ...`Adlam, Armenian, Balinese, Bamum, Bassa Vah, Batak, Buginese, Buhid, Chakma, Cham, Coptic, Deseret, Georgian,
      Glagolitic, Gothic, Gunjala Gondi, Hanifi Rohingya, Hanunoo, Javanese, Kayah Li, Lepcha, Limbu, Mandaic,
      Masaram Gondi, Medefaidrin, Meetei Mayek, Mende Kikakui, Miao, Modi, Mro, New Tai Lue, Newa, NKo, Ol Chiki,
      Old Hungarian, Osage, Osmanya, Pahawh Hmong, Pau Cin Hau, Phags Pa, Rejang, Runic, Samaritan, Saurashtra, Sharada,
      Shavian, Sora Sompeng, Sundanese, Syloti Nagri, Tagalog, Tagbanwa, Tai Le, Tai Tham, Tai Viet, Takri, Tifinagh,
      Tirhuta, Vai, Wancho, Warang Citi, Yi`
    .split(/,\s+/)
    .map((script) => rareNoto(`Noto Sans ${script}`)),
  ...['Ahom', 'Dogra', 'Nyiakeng Puachue Hmong', 'Yezidi'].map((script) => rareNoto(`Noto Serif ${script}`)),
  // Signs of Japanese texts, and ideographs of Cantonese.
  { ...aside('Noto Sans HK'), panose: onlyIfAskedFor, isLast: true },
  // Rare ideographs, which names have.
  {
    ...debian('fonts-hanazono', 'HanaMinA', ['Regular'], 'fonts/truetype/hanazono/HanaMinA.ttf'),
    panose: onlyIfAskedFor,
    isLast: true,
    isRest: true,
  },
];

export const npmPackages = [...new Set(families.flatMap(({ npm, version }) => (npm && !version ? npm : [])))];
