// Turns the standard's schemas of drawings, charts, slides and texts into the compact text that tests make files from:
//   node scripts/build-markup.mjs FOLDER
// A line for each type: its name, its attributes behind "@", then its content as a pattern of elements with their types.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { runnerImport } from 'vite';
import { root } from './install.mjs';

/**
 * The tree reader is TypeScript, so Vite's runner loads it where a plain Node import might not.
 */
const { module: parts } = await runnerImport(join(root, 'tests/lossless/parts.ts'));
const schemas = {
  a: 'dml-main',
  c: 'dml-chart',
  cdr: 'dml-chartDrawing',
  p: 'pml',
  pic: 'dml-picture',
  wp: 'dml-wordprocessingDrawing',
  w: 'wml',
  m: 'shared-math',
  s: 'shared-commonSimpleTypes',
  r: 'shared-relationshipReference',
};
/** What the tests make; types that none of these leads to are left out. */
const roots = [
  'c:CT_ChartSpace',
  'cdr:CT_Drawing',
  'p:CT_Shape',
  'p:CT_Picture',
  'p:CT_Connector',
  'p:CT_GroupShape',
  'a:CT_TableProperties',
  'a:CT_TableCol',
  'a:CT_TableCell',
  'a:CT_OfficeStyleSheet',
  'a:CT_TableStyleList',
  'w:CT_Body',
  'w:CT_Styles',
  'w:CT_Numbering',
  'w:CT_Settings',
  'w:CT_Comments',
  'w:CT_Footnotes',
  'w:CT_Endnotes',
  'w:CT_HdrFtr',
  'w:CT_GlossaryDocument',
];

/**
 * Keys join the kind of a node with its qualified name, such as "xsd:complexType a:CT_Point2D", so
 * that an element and a type of the same name stay apart. The map is filled from all schemas
 * before the first lookup, since they refer to one another.
 */
const known = new Map();
for (const [prefix, file] of Object.entries(schemas)) {
  // The schema of places of drawings has a name of its own for that of pictures.
  const qualify = (name) => (name.includes(':') ? name.replace('dpct:', 'pic:') : `${prefix}:${name}`);
  // Rewrites a schema in place, so that later steps see full names alone: in the schema under "a",
  // the type CT_Point2D becomes a:CT_Point2D, while xsd:string has a colon and stays.
  const settle = (node) => {
    for (const name of ['type', 'ref', 'base', 'memberTypes'])
      if (node.get(name)) node.set(name, node.get(name).split(/\s+/).map(qualify).join(' '));
    // Elements always carry their prefix in a file, attributes only where the schema asks for it.
    // isQualified is set further down, so settle must not be called before that line.
    const hasPrefix = node.name === 'xsd:element' || (node.name === 'xsd:attribute' && isQualified);
    if (hasPrefix && node.get('name')) node.set('name', qualify(node.get('name')));
    node.children.forEach(settle);
  };
  const schema = parts.readTree(readFileSync(join(process.argv[2], `${file}.xsd`), 'utf8'));
  const isQualified = schema.get('attributeFormDefault') === 'qualified';
  settle(schema);
  // Names of elements have their prefix from settle by now; qualify leaves those alone and adds it
  // to the names of types and groups.
  for (const node of schema.children)
    if (node.get('name')) known.set(`${node.name} ${qualify(node.get('name'))}`, node);
}
const find = (kind, name) => known.get(`xsd:${kind} ${name}`);

const plain = { boolean: 'bool', double: 'double', hexBinary: 'hex2', dateTime: 'date' };
const numbers = {
  byte: [0, 99],
  unsignedByte: [0, 255],
  short: [0, 999],
  unsignedShort: [0, 999],
  int: [0, 9999],
  integer: [0, 9999],
  unsignedInt: [0, 9999],
  long: [0, 9999],
  unsignedLong: [0, 9999],
};
const named = {
  's:ST_Guid': 'guid',
  'r:ST_RelationshipId': 'link',
  'a:ST_GeomGuideFormula': 'formula',
  'a:ST_TextBulletSizePercent': '25000..400000',
  'w:ST_HexColor': 'auto|1F3864|C00000',
};

/** The kind of a simple type: words, a range, or one that the tests know by name. */
function kindOf(type) {
  // Comes before any look into the schemas, so an entry here overrides what they say of that type.
  if (named[type]) return named[type];
  const local = type.slice(type.indexOf(':') + 1);
  if (type.startsWith('xsd:')) return plain[local] ?? numbers[local]?.join('..') ?? 'text';
  const node = find('simpleType', type);
  const members = node?.children.find(({ name }) => name === 'xsd:union')?.get('memberTypes');
  // Of the ways to write a length or a share, the number is the one that all programs write.
  if (members) {
    const kinds = members.split(' ').map(kindOf);
    // The first member with a range wins: of "text" and "0..9999" the second is taken. Without a
    // range it is the first member.
    return kinds.find((kind) => /\d\.\./.test(kind)) ?? kinds[0];
  }
  // A type that isn't found, or has no restriction, has no facets and ends up as "text".
  const restriction = node?.children[0];
  const facets = (name) => restriction?.all(`xsd:${name}`).map((one) => one.get('value')) ?? [];
  const words = facets('enumeration');
  if (words.length) return words.join('|');
  const [length] = facets('length');
  if (length) return `hex${length}`;
  // The base gives the range that the facets then narrow or replace. If it is no range but text or
  // words, it is returned as it is, and limits such as a greatest length are dropped.
  const base = restriction ? kindOf(restriction.get('base')) : 'text';
  const [, low, high] = /^(-?\d+)\.\.(-?\d+)$/.exec(base) ?? [];
  if (low === undefined) return base;
  // An exclusive limit moves by one to become inclusive: more than 0 means from 1.
  const least = Number(
    facets('minInclusive')[0] ?? (facets('minExclusive').length ? Number(facets('minExclusive')[0]) + 1 : low),
  );
  const most = Number(
    facets('maxInclusive')[0] ?? (facets('maxExclusive').length ? Number(facets('maxExclusive')[0]) - 1 : high),
  );
  // Keeps numbers short: a range from -50000 to 2000000 becomes -9999..99999. The upper end never
  // falls below the least value, so 100000 to 200000 becomes 100000..100000.
  return `${Math.max(least, -9999)}..${Math.max(least, Math.min(most, 99999))}`;
}

/**
 * Flattens groups and inheritance into one list, with the attributes of the base before the type's
 * own. A base that is a simple type isn't found among the complex ones and adds nothing.
 */
function attributesOf(node) {
  return node.children.flatMap((child) => {
    if (child.name === 'xsd:attributeGroup') return attributesOf(find('attributeGroup', child.get('ref')));
    if (/xsd:(complexContent|simpleContent|extension|restriction)/.test(child.name)) {
      const base = child.get('base') && find('complexType', child.get('base'));
      return [...(base ? attributesOf(base) : []), ...attributesOf(child)];
    }
    if (child.name !== 'xsd:attribute' || child.get('use') === 'prohibited') return [];
    const isNeeded = child.get('use') === 'required' ? '' : '?';
    if (child.get('ref') === 'xml:space') return [];
    const [name, kind] = child.get('ref') ? [child.get('ref'), 'link'] : [child.get('name'), kindOf(child.get('type'))];
    return [`@${name}${isNeeded}=${kind}`];
  });
}

/**
 * Writes the limits as in a regular expression: 0 to unbounded is "*", 2 to unbounded "{2,}", 1 to
 * 3 "{1,3}". A missing limit counts as 1, and exactly once adds nothing. The leading space belongs
 * to the result, as callers append it directly.
 */
function occurrence(node) {
  const [least, most] = [node.get('minOccurs') ?? '1', node.get('maxOccurs') ?? '1'];
  if (most === 'unbounded') return { 0: ' *', 1: ' +' }[least] ?? ` {${least},}`;
  if (least === most) return least === '1' ? '' : ` {${least}}`;
  return least === '0' && most === '1' ? ' ?' : ` {${least},${most}}`;
}

const types = new Set(roots);
/**
 * Besides returning the pattern, this adds each complex type that it meets to types, and so
 * decides which types get a line.
 */
function contentOf(node) {
  return node.children.flatMap((child) => {
    const many = occurrence(child);
    switch (child.name) {
      case 'xsd:element': {
        const element = child.get('ref') ? find('element', child.get('ref')) : child;
        if (!element) return [];
        const type = element.get('type');
        const isComplex = find('complexType', type) !== undefined;
        if (isComplex) types.add(type);
        // A complex type is named without CT_, as in "a:off=a:Point2D". A simple one is written as
        // its kind behind a single quote, which tells the two apart.
        return [`${element.get('name')}=${isComplex ? type.replace('CT_', '') : `'${kindOf(type)}`}${many}`];
      }
      case 'xsd:any':
        return [`any${many}`];
      case 'xsd:group':
        // Groups are written out in place, as they get no line of their own. The brackets let the
        // occurrence apply to the whole group.
        return [`( ${contentOf(find('group', child.get('ref'))).join(' ')} )${many}`];
      case 'xsd:sequence':
      case 'xsd:all':
        return child.children.length ? [`( ${contentOf(child).join(' ')} )${many}`] : [];
      case 'xsd:choice':
        return [`( ${contentOf(child).join(' | ')} )${many}`];
      case 'xsd:complexContent':
      case 'xsd:extension': {
        const base = child.get('base') && find('complexType', child.get('base'));
        // The content of the base comes first, as an extension appends to it.
        return [...(base ? contentOf(base) : []), ...contentOf(child)];
      }
      default:
        return [];
    }
  });
}

const lines = [];
// The set grows during this loop, and a Set also visits what is added while it is walked. Each
// type is in it once, so types that contain themselves don't keep the loop going.
for (const type of types) {
  const node = find('complexType', type);
  lines.push([type.replace('CT_', ''), ...attributesOf(node), ...contentOf(node)].join(' '));
}
writeFileSync(join(root, 'tests/lossless/markup.txt'), `${lines.join('\n')}\n`);
