import { XmlNode } from '../../common/customxml/XmlTree.ts';

// The records of pivot tables are elements of a file. What has a meaning here is declared once, by attribute; all else of an
// element stays with it.

/** What an attribute holds, and its text; null where there is no need of the attribute. */
interface Attribute<Value> {
  read(text: string | null): Value;
  write(value: Value): string | null;
}
type Attributes = Readonly<Record<string, Attribute<unknown>>>;

const isTrue = (text: string): boolean => text === '1' || text === 'true';
export const flag = (usual: boolean): Attribute<boolean> => ({
  read: (text) => (text === null ? usual : isTrue(text)),
  write: (value) => (value === usual ? null : value ? '1' : '0'),
});
export const whole = (usual: number): Attribute<number> => ({
  read: (text) => (text === null ? usual : Number.parseInt(text, 10) || 0),
  write: (value) => (value === usual ? null : String(value)),
});
export const wholeOrNone: Attribute<number | null> = {
  read: (text) => (text === null ? null : Number.parseInt(text, 10) || 0),
  write: (value) => (value === null ? null : String(value)),
};
export const text: Attribute<string | null> = { read: (value) => value, write: (value) => value };
export const oneOf = <Name extends string>(usual: Name): Attribute<Name> => ({
  read: (value) => (value ?? usual) as Name,
  write: (value) => (value === usual ? null : value),
});

export type RecordOf<Own extends Attributes> = {
  -readonly [Name in keyof Own]: Own[Name] extends Attribute<infer Value> ? Value : never;
} & {
  /** Where the record came from. */
  readonly node: XmlNode;
};

const lists = new WeakMap<Attributes, [string, Attribute<unknown>][]>();
/** Records come by the hundred thousand: what one of a kind has is listed once. */
function listOf(attributes: Attributes): readonly [string, Attribute<unknown>][] {
  let list = lists.get(attributes);
  if (!list) {
    list = Object.entries(attributes);
    lists.set(attributes, list);
  }
  return list;
}

export function readRecord<Own extends Attributes>(attributes: Own, node: XmlNode): RecordOf<Own> {
  const record: Record<string, unknown> = { node };
  for (const [name, attribute] of listOf(attributes)) record[name] = attribute.read(node.getAttribute(name));
  return record as RecordOf<Own>;
}

/** Tells the element what its record says now. */
export function writeRecord<Own extends Attributes>(attributes: Own, record: RecordOf<Own>): XmlNode {
  const { node } = record;
  for (const [name, attribute] of listOf(attributes)) {
    const value = record[name as keyof Own] as never;
    if (attribute.read(node.getAttribute(name)) !== value) node.putAttribute(name, attribute.write(value));
  }
  return node;
}

export function makeNode(
  name: string,
  values: Readonly<Record<string, string | number | null>> = {},
  children: readonly XmlNode[] = [],
): XmlNode {
  const known: Record<string, string> = {};
  for (const [key, value] of Object.entries(values)) if (value !== null) known[key] = String(value);
  const node = XmlNode.make(name, known);
  node.children = [...children];
  return node;
}

export const makeRecord = <Own extends Attributes>(attributes: Own, name: string): RecordOf<Own> =>
  readRecord(attributes, makeNode(name));

export function childOf(node: XmlNode | null, name: string): XmlNode | null {
  for (const child of node?.elements() ?? []) if (child.fullName === name) return child;
  return null;
}

export const childrenOf = (node: XmlNode | null, name: string): XmlNode[] =>
  [...(node?.elements() ?? [])].filter((child) => child.fullName === name);

/** Puts a child at its place among others, in an order that all elements of its kind have; null takes it away. */
export function placeChild(node: XmlNode, name: string, child: XmlNode | null, order: readonly string[]): void {
  const known = node.children.findIndex((one) => typeof one !== 'string' && one.fullName === name);
  if (known >= 0) {
    node.children.splice(known, 1, ...(child ? [child] : []));
    return;
  }
  if (!child) return;
  const rank = order.indexOf(name);
  const next = node.children.findIndex((one) => typeof one !== 'string' && order.indexOf(one.fullName) > rank);
  node.children.splice(next < 0 ? node.children.length : next, 0, child);
}

function placeCounted(
  node: XmlNode,
  name: string,
  count: number,
  children: XmlNode['children'],
  order: readonly string[],
): void {
  const list = childOf(node, name) ?? makeNode(name);
  list.children = children;
  list.putAttribute('count', String(count));
  placeChild(node, name, count > 0 ? list : null, order);
}
/** A list with its length, or nothing where it is empty. */
export const placeList = (node: XmlNode, name: string, entries: readonly XmlNode[], order: readonly string[]): void =>
  placeCounted(node, name, entries.length, [...entries], order);
/** The same for so many entries that they come as one text. */
export const placeEntries = (
  node: XmlNode,
  name: string,
  count: number,
  text: string,
  order: readonly string[],
): void => placeCounted(node, name, count, [text], order);

const newerNamespace = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';

const extensionsOf = (node: XmlNode): XmlNode[] => childrenOf(childOf(node, 'extLst'), 'ext');
const isAbout = (extension: XmlNode, uri: string): boolean =>
  extension.getAttribute('uri')?.toUpperCase() === uri.toUpperCase();

/** What newer programs say of an element, by the address under which they do. */
export function extensionOf(node: XmlNode, uri: string): XmlNode | null {
  const extension = extensionsOf(node).find((one) => isAbout(one, uri));
  return extension ? ([...extension.elements()][0] ?? null) : null;
}

/** Says something as newer programs do, in place of what was said under the same address; null takes it away. */
export function placeExtension(node: XmlNode, uri: string, content: XmlNode | null, order: readonly string[]): void {
  const left = extensionsOf(node).filter((one) => !isAbout(one, uri));
  if (content) left.push(makeNode('ext', { uri, 'xmlns:x14': newerNamespace }, [content]));
  placeChild(node, 'extLst', left.length > 0 ? makeNode('extLst', {}, left) : null, order);
}
