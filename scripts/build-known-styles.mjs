// Turns a document's sheet of the usual built-in styles into the compact text that the styles module reads:
//   node scripts/build-known-styles.mjs KnownStyles.xml
// The result is kept with the code. Table styles are made by the module itself, all but the plain ones.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { runnerImport } from 'vite';
import { root } from './install.mjs';

/**
 * Vite's runner compiles the TypeScript parser, so that Node can load it.
 */
const { module: xml } = await runnerImport(join(root, 'pravik/common/xml/StaxParser.ts'));

/**
 * Returns the elements inside the one the reader stands on. The depth has to be taken before the
 * reader moves on, as it tells the loop where these siblings end.
 */
function read(reader) {
  const depth = reader.GetDepth();
  const elements = [];
  while (reader.ReadNextSiblingNode(depth)) {
    const name = reader.GetNameNoNS();
    // Read before the recursion below, which moves the reader past the element's start. Without
    // the prefix, "w:val" becomes "val", the key used by all lookups here.
    const attributes = Object.fromEntries(
      Object.entries(reader.ReadAttributes()).map(([key, value]) => [key.replace(/^w:/, ''), value]),
    );
    elements.push({ name, attributes, children: read(reader) });
  }
  return elements;
}

const reader = new xml.StaxParser(readFileSync(process.argv[2], 'utf8'));
// Steps onto the root element, so that read returns its children, of which only the styles are
// kept.
reader.ReadNextNode();
const styles = read(reader).filter(({ name }) => name === 'style');
const find = (elements, name) => elements.find((element) => element.name === name);
const valOf = (elements, name) => find(elements, name)?.attributes.val;

/**
 * Borders carry their colour in color, text in val, hence the default. A theme colour wins over
 * both: accent1 with themeShade BF gives "accent1 shade 191".
 */
const colorOf = ({ val, color = val, themeColor, themeTint, themeShade }) => {
  const shade =
    (themeShade ? ` shade ${Number.parseInt(themeShade, 16)}` : '') +
    (themeTint ? ` tint ${Number.parseInt(themeTint, 16)}` : '');
  return themeColor ? themeColor + shade : color;
};

/** What each element of paragraph formatting is in the compact text; lengths stay twips. */
const paragraph = {
  // Each entry returns a list of tokens, and empty ones are dropped later. An element with no
  // entry in the table makes tokens throw, so one that is to be ignored needs an entry with an
  // empty list, like numPr.
  keepNext: () => ['keepNext'],
  keepLines: () => ['keepLines'],
  contextualSpacing: () => ['contextual'],
  outlineLvl: ({ val }) => [`outline ${val}`],
  // Values are strings, so a "0" counts as given and yields "before 0"; only absent attributes are
  // left out.
  spacing: ({ before, after, line }) => [
    before && `before ${before}`,
    after && `after ${after}`,
    line && `line ${line}`,
  ],
  // A hanging indent is a negative first line: hanging 360 gives "first -360".
  ind: ({ left, right, firstLine, hanging }) => [
    left && `left ${left}`,
    right && `right ${right}`,
    firstLine && `first ${firstLine}`,
    hanging && `first -${hanging}`,
  ],
  tabs: (_, children) => children.map(({ attributes }) => `tab ${attributes.val} ${attributes.pos}`),
  pBdr: (_, children) =>
    children.map(
      ({ name, attributes }) => `border ${name} ${attributes.sz} ${attributes.space} ${colorOf(attributes)}`,
    ),
  shd: ({ val }) => [`shading ${val}`],
  numPr: () => [],
  framePr: () => [],
};

const text = {
  // "minorHAnsi" shortens to "minor". A font given only for East Asian text yields no token.
  rFonts: ({ asciiTheme, ascii, eastAsiaTheme }) => [
    asciiTheme ? asciiTheme.replace('HAnsi', '') : ascii ? `font ${ascii}` : eastAsiaTheme && undefined,
  ],
  b: () => ['bold'],
  i: () => ['italic'],
  u: () => ['underline'],
  smallCaps: () => ['smallCaps'],
  vertAlign: ({ val }) => [val],
  color: (attributes) => [`color ${colorOf(attributes)}`],
  spacing: ({ val }) => [`spacing ${val}`],
  sz: ({ val }) => [`size ${val}`],
  // Kerning and the sizes of complex scripts, which follow the others.
  kern: () => [],
  szCs: () => [],
  bCs: () => [],
  iCs: () => [],
};

/**
 * A style without this kind of formatting gives an empty string. Otherwise commas part the tokens,
 * as in "keepNext,before 240", so no value may contain one.
 */
const tokens = (table, elements) =>
  (elements?.children ?? [])
    .flatMap(({ name, attributes, children }) => table[name](attributes, children))
    .filter(Boolean)
    .join();

/**
 * Gathered before the rows, since a style may link to one that comes later in the sheet.
 */
const names = Object.fromEntries(
  styles.map(({ attributes, children }) => [attributes.styleId, valOf(children, 'name')]),
);

const rows = styles.flatMap(({ attributes, children }) => {
  const { type, styleId } = attributes;
  const link = valOf(children, 'link');
  // A character style that only repeats its paragraph style is made from that.
  if (type === 'table' || (type === 'character' && link)) return [];
  // First letters only: qFormat with unhideWhenUsed gives "qu".
  const flags = ['qFormat', 'semiHidden', 'unhideWhenUsed']
    .map((flag) => (find(children, flag) ? flag[0] : ''))
    .join('');
  // Absent values stay as empty fields, because the reader can tell fields only by their position
  // between the bars.
  const fields = [
    styleId,
    names[styleId],
    type[0],
    valOf(children, 'basedOn') ?? '',
    valOf(children, 'next') ?? '',
    link ? names[link] : '',
    valOf(children, 'uiPriority') ?? '0',
    flags,
    tokens(paragraph, find(children, 'pPr')),
    tokens(text, find(children, 'rPr')),
  ];
  return [`${fields.join('|')}`];
});

// Rows go into a template literal unescaped, so they must be free of backticks, backslashes and
// "${". The text begins and ends with a line break.
writeFileSync(
  join(root, 'pravik/word/styles/knownStyles.ts'),
  `// Written by scripts/build-known-styles.mjs; don't edit by hand.

/**
 * The usual styles of text documents, one a line: key, name, kind, the keys of the styles it is based on and that follows
 * it, the name of its character style, priority, flags, paragraph formatting, character formatting.
 */
export const knownStyles = \`
${rows.join('\n')}
\`;
`,
);
