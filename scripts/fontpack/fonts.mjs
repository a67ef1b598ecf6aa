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

/** A family of a Debian package; `files` holds the path under /usr/share, with % for the style. */
const debian = (source, name, styles, files, office) => ({
  name,
  office,
  debian: source,
  faces: Object.fromEntries(styles.map((style) => [style, `usr/share/${files.replace('%', style)}`])),
});

const noto = (script, styles = two, kind = 'Sans') => google(`Noto ${kind} ${script}`, styles);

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
 * `instead` lists larger families for machines without Debian's packages.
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
    instead: ['Noto Sans SC', 'Noto Sans KR'].map((name) => ({ ...google(name, ['Regular']), version: '0.4.3' })),
  },
  noto('Symbols 2', ['Regular']),
  noto('Symbols', two),
  google('Noto Emoji', ['Regular']),
  // Of the kind of symbols: it has letters, but no text shall be set in it unless asked for.
  google('STIX Two Math', ['Regular'], 'Cambria Math', '05040503050406030204'),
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
];

export const npmPackages = [...new Set(families.flatMap((family) => family.npm ?? []))];
