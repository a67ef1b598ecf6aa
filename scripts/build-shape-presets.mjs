// Turns the standard's definitions of preset shapes and text warps into the compact text that the geometry module reads:
//   node scripts/build-shape-presets.mjs presetShapeDefinitions.xml presetTextWarpDefinitions.xml
// The result is kept with the code, since the definitions never change.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { runnerImport } from 'vite';
import { root } from './install.mjs';

const { module: xml } = await runnerImport(join(root, 'pravik/common/xml/StaxParser.ts'));

/**
 * Slips of the definitions, each as a text and what it should be: names that nothing defines, swapped edges and places,
 * sites whose lines would leave through the shape, and an arrow with the guides of the double one.
 */
const slips = {
  bracePair: [['il il ir ib', 'il it ir ib']],
  curvedLeftArrow: [['cd3 l y6', 'cd2 l y6']],
  doubleWave: [['cd4 x12 y1,cd2 x1 vc,_3cd4 x5 y4', '_3cd4 x5 y1,cd2 x1 vc,cd4 x12 y4']],
  gear6: [['+/ r 0 xCxn', '+- r 0 xCxn']],
  gear9: [['+/ r 0 xCxn', '+- r 0 xCxn']],
  horizontalScroll: [['cd4 hc ch,cd2 l vc,_3cd4 hc y6', '_3cd4 hc ch,cd2 l vc,cd4 hc y6']],
  leftArrow: [['vc 0 dy,', 'vc 0 dy1,']],
  leftBrace: [['cd4 r t,cd2 l y3,_3cd4 r b', '_3cd4 r t,cd2 l y3,cd4 r b']],
  leftBracket: [['cd4 r t,cd2 l vc,_3cd4 r b', '_3cd4 r t,cd2 l vc,cd4 r b']],
  pie: [['il ir it ib', 'il it ir ib']],
  rightBrace: [['cd4 l t,cd2 r y3,_3cd4 l b', '_3cd4 l t,0 r y3,cd4 l b']],
  rightBracket: [['cd4 l t,_3cd4 l b,cd2 r vc', '_3cd4 l t,cd4 l b,0 r vc']],
  squareTabs: [['cd2 dx x1', 'cd2 dx y1']],
  upArrow: [
    ['*/ 50000 h ss', '*/ 100000 h ss'],
    ['y3 +- b 0 y2,', ''],
    [',y4 +- y3 dy1 0', ''],
    ['x1 y3,', 'x1 b,'],
    ['cd2 x1 vc,cd2 l y3,cd4 hc b,0 r y3,0 x2 vc,', 'cd4 hc b,'],
    ['x1 y1 x2 y4', 'x1 y1 x2 b'],
  ],
  verticalScroll: [['0 ch vc,cd4 hc b,cd2 x6 vc', 'cd2 ch vc,cd4 hc b,0 x6 vc']],
  wave: [['cd4 xAdj2 y1,cd2 x1 vc,_3cd4 xAdj y4', '_3cd4 xAdj2 y1,cd2 x1 vc,cd4 xAdj y4']],
};

/**
 * Works on the finished compact text, so the slips are spelled as there, with _3cd4 for 3cd4.
 * Pairs apply in turn, each to the result of the one before. A slip that isn't found stops the
 * script, so that changed definitions or a changed notation don't pass unnoticed.
 */
function mended(name, text) {
  let result = text;
  for (const [slip, right] of slips[name] ?? []) {
    if (!result.includes(slip)) throw new Error(`${name} has no "${slip}"`);
    result = result.replaceAll(slip, right);
  }
  return result;
}

/** Names that begin with a digit would read as numbers. */
const operand = (text) => (/^\d+cd\d+$/.test(text) ? `_${text}` : text);
/**
 * A missing value becomes "-", so that each word keeps its place: a handle that moves only up and
 * down may read "- - - adj 0 50000 l y1".
 */
const operands = (list) => list.map((text) => operand(text ?? '-')).join(' ');

/**
 * All loops share one reader that only moves forward. The depth is taken when the loop starts, so
 * it must start while the reader stands on the parent, and an element's own children must be read
 * before the next step of the loop around it.
 */
function* children(reader) {
  const depth = reader.GetDepth();
  while (reader.ReadNextSiblingNode(depth)) yield { name: reader.GetNameNoNS(), attributes: reader.ReadAttributes() };
}

/**
 * Takes the first child alone, as a handle or site has one position. Without a child the list is
 * empty, and the text ends two words earlier instead of holding dashes.
 */
function position(reader) {
  for (const { attributes } of children(reader)) return [attributes.x, attributes.y];
  return [];
}

function path(reader, { w, h, fill, stroke, extrusionOk }) {
  // The first entry of a path is its width, height, fill, stroke and extrusion. The last two count
  // as on unless switched off: a path that only says fill="none" gives "- - none 1 1".
  const flags = [w ?? '-', h ?? '-', fill ?? '-', stroke === 'false' || stroke === '0' ? '0' : '1'];
  flags.push(extrusionOk === 'false' || extrusionOk === '0' ? '0' : '1');
  const commands = [flags.join(' ')];
  const letters = { moveTo: 'M', lnTo: 'L', arcTo: 'A', quadBezTo: 'Q', cubicBezTo: 'C', close: 'Z' };
  for (const { name, attributes } of children(reader)) {
    // An arc has its numbers in its own attributes, the other commands have theirs in child
    // points, and closing has none. An arc with the start angle 3cd4 may read "A wd2 hd2 _3cd4
    // cd4".
    const values = name === 'arcTo' ? [attributes.wR, attributes.hR, attributes.stAng, attributes.swAng] : [];
    if (name !== 'arcTo' && name !== 'close') {
      for (const point of children(reader)) values.push(point.attributes.x, point.attributes.y);
    }
    commands.push([letters[name], ...values.map(operand)].join(' '));
  }
  return commands.join(',');
}

function preset(reader) {
  const parts = { av: [], gd: [], xy: [], polar: [], cnx: [], rect: '', paths: [] };
  for (const { name, attributes: a } of children(reader)) {
    if (name === 'rect') parts.rect = operands([a.l, a.t, a.r, a.b]);
    else if (name === 'pathLst') {
      for (const child of children(reader)) parts.paths.push(path(reader, child.attributes));
    } else {
      // What is left are lists of adjust values, guides, handles and sites; the kind of each item
      // decides where it goes.
      for (const { name: kind, attributes: item } of children(reader)) {
        if (kind === 'gd') {
          const [formula, ...values] = item.fmla.trim().split(/\s+/);
          if (name === 'avLst') parts.av.push(`${item.name} ${values[0]}`);
          else parts.gd.push([item.name, formula, ...values.map(operand)].join(' '));
        } else if (kind === 'cxn') parts.cnx.push(operands([item.ang, ...position(reader)]));
        else if (kind === 'ahXY') {
          const { gdRefX, minX, maxX, gdRefY, minY } = item;
          // One star names a length where its handle has a share, as all others do.
          const maxY = item.maxY === 'ssd2' ? '50000' : item.maxY;
          parts.xy.push(operands([gdRefX, minX, maxX, gdRefY, minY, maxY, ...position(reader)]));
        } else if (kind === 'ahPolar') {
          const { gdRefAng, minAng, maxAng, gdRefR, minR, maxR } = item;
          parts.polar.push(operands([gdRefAng, minAng, maxAng, gdRefR, minR, maxR, ...position(reader)]));
        }
      }
    }
  }
  const { av, gd, xy, polar, cnx, rect, paths } = parts;
  // There are always seven parts in this order, and empty ones keep their bars, so that a part is
  // found by its place. Paths are joined by semicolons because their commands already use commas.
  return [av.join(), gd.join(), xy.join(), polar.join(), cnx.join(), rect, paths.join(';')].join('|');
}

function presets(file) {
  const reader = new xml.StaxParser(readFileSync(file, 'utf8'));
  // Brings the reader to the root, whose children are the shapes, each named by its element.
  reader.ReadNextNode();
  const found = {};
  for (const { name } of children(reader)) found[name] = mended(name, preset(reader));
  return found;
}

/**
 * The order of the arguments matters: the shapes come first, then the warps.
 */
const [shapes, warps] = process.argv.slice(2).map(presets);
/**
 * Sorted by name, so the order in the definitions doesn't affect the result. Names and texts are
 * written without escaping, so neither may hold a quote.
 */
const table = (name, comment, entries) =>
  `/** ${comment} */\nexport const ${name}: Record<string, string | undefined> = {\n${Object.entries(entries)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([key, text]) => `  ${key}:\n    '${text}',`)
    .join('\n')}\n};\n`;
writeFileSync(
  join(root, 'pravik/common/shapes/geometry/presetData.ts'),
  `// Made by scripts/build-shape-presets.mjs. Each text holds, between bars: adjust values, guides, XY handles, polar handles,
// connection sites, the text rectangle, the paths.

${table('shapePresets', 'The preset shapes of DrawingML.', shapes)}
${table('textWarpPresets', 'The text warps of DrawingML.', warps)}`,
);
