// Turns a list of the usual table styles of spreadsheets into the compact text that the tables module reads:
//   node scripts/build-table-styles.mjs presetTableStyles.xml
// The result is kept with the code. Most styles are one design in the six accents of a theme: such a design stands there once.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { runnerImport } from 'vite';
import { root } from './install.mjs';

const { module: xml } = await runnerImport(join(root, 'pravik/common/xml/StaxParser.ts'));

function read(reader) {
  const depth = reader.GetDepth();
  const elements = [];
  while (reader.ReadNextSiblingNode(depth)) {
    const name = reader.GetNameNoNS();
    elements.push({ name, attributes: reader.ReadAttributes(), children: read(reader) });
  }
  return elements;
}

const reader = new xml.StaxParser(readFileSync(process.argv[2], 'utf8').replace(/^\uFEFF/, ''));
reader.ReadNextNode();
const find = (elements, name) => elements.find((element) => element.name === name);

const firstAccent = 4;
const lastAccent = 9;

/** A theme colour, with its tint in hundredths. */
function colorOf({ theme, tint }) {
  const hundredths = Math.round(Number(tint ?? 0) * 100);
  return hundredths === 0 ? theme : `${theme}${hundredths > 0 ? '+' : ''}${hundredths}`;
}

function formatOf({ children }) {
  const parts = [];
  const font = find(children, 'font')?.children ?? [];
  if (find(font, 'b')) parts.push('bold');
  const color = find(font, 'color');
  if (color) parts.push(`color ${colorOf(color.attributes)}`);
  const pattern = find(find(children, 'fill')?.children ?? [], 'patternFill');
  if (pattern) parts.push(`fill ${colorOf(find(pattern.children, 'fgColor').attributes)}`);
  for (const { name, attributes, children: inner } of find(children, 'border')?.children ?? [])
    if (attributes.style) parts.push(`${name} ${attributes.style} ${colorOf(find(inner, 'color').attributes)}`);
  return parts.join(', ');
}

/** Names by design, each with the accent that the design has there. */
const designs = new Map();
for (const { name, children } of read(reader)) {
  const formats = find(children, 'dxfs').children.map(formatOf);
  const style = find(find(children, 'tableStyles').children, 'tableStyle');
  // The list counts the formats of tables from 1 on, and those of pivot tables from 0.
  const first = Math.min(...style.children.map(({ attributes: { dxfId } }) => Number(dxfId)));
  const text = style.children.map(({ attributes: { type, dxfId } }) => `${type}: ${formats[dxfId - first]}`).join('; ');
  const themeColor = /(?<=(?:color|fill|thin|medium|thick|double) )\d+/g;
  const accents = new Set(
    (text.match(themeColor) ?? []).map(Number).filter((n) => n >= firstAccent && n <= lastAccent),
  );
  const [accent] = accents.size === 1 ? accents : [];
  const design =
    accent === undefined ? text : text.replace(themeColor, (color) => (Number(color) === accent ? 'accent' : color));
  designs.set(design, [...(designs.get(design) ?? []), accent === undefined ? name : `${name} ${accent}`]);
}

const lineWidth = 120;
const quoted = (text) => `'${text}'`;
const lines = [...designs].map(([design, names]) => {
  const entry = [names.sort().join(', '), design].map(quoted);
  const line = `  [${entry.join(', ')}],`;
  return line.length <= lineWidth ? line : `  [\n${entry.map((text) => `    ${text},`).join('\n')}\n  ],`;
});
writeFileSync(
  join(root, 'pravik/cell/tables/presetTableStyles.ts'),
  `// Made by scripts/build-table-styles.mjs.

/**
 * The styles that every workbook offers for tables and pivot tables: the names of those that share a design, each with the
 * theme colour that "accent" is in it, and the design, element by element.
 */
export const presetTableStyles: readonly (readonly [names: string, design: string])[] = [
${lines.join('\n')}
];
`,
);
