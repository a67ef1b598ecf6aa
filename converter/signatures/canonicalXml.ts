/*
 * Reads XML into a tree that keeps prefixes and parents, and writes any element of it in canonical
 * form, so that equal content gives equal letters to hash. readSigned builds the tree and refuses
 * doubtful input; the small finders walk it; canonicalXml hands an element to write, which calls
 * itself for the children. The links to parents matter most: an element taken out of the middle
 * still needs the namespaces declared above it.
 */
import { decodeXml } from '#pravik/common/xml/entities.ts';
import { localName } from '#pravik/common/xml/localName.ts';
import { EasySAXEvent, StaxParser } from '#pravik/common/xml/StaxParser.ts';

// Who signs XML signs its letters. The canonical form is the one in which all write the same content.

/** An element as its file writes it, with its own prefixes. */
export interface SignedElement {
  readonly name: string;
  readonly attributes: readonly (readonly [name: string, value: string])[];
  readonly children: readonly (SignedElement | string)[];
  /**
   * Null for the root alone; namespaceOf and write climb along it.
   */
  readonly parent: SignedElement | null;
}

/** How deep elements may lie in each other: reading them goes down with them. */
const deepest = 100;
const xmlNamespace = 'http://www.w3.org/XML/1998/namespace';

const prefixOf = (name: string): string => (name.includes(':') ? name.slice(0, name.indexOf(':')) : '');
/** The prefix that an attribute declares; nothing for any other attribute. */
const declaredPrefix = (name: string): string | undefined =>
  name === 'xmlns' ? '' : name.startsWith('xmlns:') ? name.slice(6) : undefined;

/**
 * XML counts every line end as one \n: "a\r\nb\rc" becomes "a\nb\nc".
 */
const plainLines = (text: string): string => text.replace(/\r\n?/g, '\n');

/** The root of a part. Throws for one that no other program would read the same. */
export function readSigned(xml: string): SignedElement {
  const parser = new StaxParser(xml);
  // The lowest entry is no element but collects what stands at the level of the file, so top is
  // always one longer than around.
  const top: { children: (SignedElement | string)[] }[] = [{ children: [] }];
  const around: SignedElement[] = [];
  while (parser.Read()) {
    const { children } = top.at(-1)!;
    switch (parser.GetEventType()) {
      case EasySAXEvent.START_ELEMENT: {
        const name = parser.GetName();
        const attributes: [string, string][] = [];
        while (parser.MoveToNextAttribute()) attributes.push([parser.GetName(), parser.GetValueDecodeXml()]);
        // With two attributes of one name, attributeOf would take the first where another program
        // may take the last.
        if (new Set(attributes.map(([one]) => one)).size < attributes.length)
          throw new Error('an element says something twice');
        // The same object goes to its parent and onto both stacks; its children are filled in
        // later.
        const element = { name, attributes, children: [], parent: around.at(-1) ?? null };
        children.push(element);
        around.push(element);
        top.push(element);
        if (around.length > deepest) throw new Error('the elements lie too deep in each other');
        break;
      }
      case EasySAXEvent.END_ELEMENT:
        if (around.pop()?.name !== parser.GetName()) throw new Error('an element ends that has not begun');
        top.pop();
        break;
      case EasySAXEvent.CHARACTERS:
        // Line ends come first: a \r written as &#xD; is content and must outlive them. Text
        // outside the root is dropped.
        if (around.length > 0) children.push(decodeXml(plainLines(parser.GetValue())));
        break;
      case EasySAXEvent.CDATA:
        // Nothing is decoded here, since &amp; within CDATA means these five letters.
        children.push(plainLines(parser.GetValue()));
        break;
      case EasySAXEvent.Attention:
        throw new Error('a signed part declares a document type');
      default:
        break;
    }
  }
  const [root, ...others] = top[0]!.children;
  if (around.length > 0 || typeof root !== 'object' || others.length > 0) throw new Error('the part is no element');
  return root;
}

export function* elementsIn(element: SignedElement): Generator<SignedElement> {
  yield element;
  for (const child of element.children) if (typeof child !== 'string') yield* elementsIn(child);
}

export const childrenOf = (element: SignedElement | undefined, name: string): SignedElement[] =>
  (element?.children ?? []).filter(
    (child): child is SignedElement => typeof child !== 'string' && localName(child.name) === name,
  );
/**
 * A missing step gives undefined, which childrenOf accepts, so the whole path then ends in
 * undefined.
 */
export const childOf = (element: SignedElement | undefined, ...path: readonly string[]): SignedElement | undefined =>
  path.reduce((found, name) => childrenOf(found, name)[0], element);
export const textIn = (element: SignedElement | undefined): string =>
  (element?.children ?? []).map((child) => (typeof child === 'string' ? child : textIn(child))).join('');
export const attributeOf = (element: SignedElement | undefined, name: string): string =>
  element?.attributes.find(([one]) => one === name)?.[1] ?? '';

/**
 * Each letter that a pattern given to escaped can match needs an entry here.
 */
const signs: Readonly<Record<string, string>> = {
  ...{ '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' },
  ...{ '\t': '&#x9;', '\n': '&#xA;', '\r': '&#xD;' },
};
const escaped = (text: string, letters: RegExp): string => text.replace(letters, (sign) => signs[sign]!);

/**
 * Compares by code units, not by language, so B comes before a everywhere.
 */
const byText = (one: string, other: string): number => (one < other ? -1 : one > other ? 1 : 0);

/**
 * The nearest declaration wins, even an empty one, which ends a default namespace.
 */
function namespaceOf(element: SignedElement | null, prefix: string): string {
  if (prefix === 'xml') return xmlNamespace;
  for (let at = element; at; at = at.parent)
    for (const [name, value] of at.attributes) if (declaredPrefix(name) === prefix) return value;
  return '';
}

/** The prefixes that an element can use, with what is written of those around it. */
function* prefixesAround(element: SignedElement): Generator<string> {
  for (let at: SignedElement | null = element; at; at = at.parent)
    for (const [name] of at.attributes) {
      const prefix = declaredPrefix(name);
      if (prefix !== undefined) yield prefix;
    }
}

function write(element: SignedElement, written: ReadonlyMap<string, string>, isFirst: boolean, out: string[]): void {
  // The outermost element gathers the prefixes of all around it, which would otherwise be lost;
  // those below need only their own.
  const own = isFirst
    ? new Set(prefixesAround(element))
    : new Set(element.attributes.flatMap(([name]) => declaredPrefix(name) ?? []));
  // A copy, so that a declaration written in one child is not thought written for its sibling.
  const known = new Map(written);
  const declared = [...own].sort(byText).flatMap((prefix) => {
    const uri = namespaceOf(element, prefix);
    // Skips what already holds in the output. Thus xmlns="" is written only below a default
    // namespace that was written.
    if (prefix === 'xml' || (written.get(prefix) ?? '') === uri) return [];
    known.set(prefix, uri);
    return ` xmlns${prefix && ':'}${prefix}="${escaped(uri, /[&<"\t\n\r]/g)}"`;
  });
  // A new list, so the xml: attributes added below leave the element itself unchanged.
  const attributes = element.attributes.filter(([name]) => declaredPrefix(name) === undefined);
  // What holds for all within an element goes along with those that are taken out.
  for (let at = isFirst ? element.parent : null; at; at = at.parent)
    for (const one of at.attributes)
      if (one[0].startsWith('xml:') && !attributes.some(([name]) => name === one[0])) attributes.push(one);
  const sorted = attributes
    .map(([name, value]) => {
      const prefix = prefixOf(name);
      // Sorts by namespace, then by local name. Attributes without a prefix have none and come
      // first: "\0b" stands before "urn:x\0a".
      return { name, value, key: `${prefix && namespaceOf(element, prefix)}\0${localName(name)}` };
    })
    .sort((one, other) => byText(one.key, other.key));
  out.push(`<${element.name}`, ...declared);
  for (const { name, value } of sorted) out.push(` ${name}="${escaped(value, /[&<"\t\n\r]/g)}"`);
  out.push('>');
  for (const child of element.children) {
    if (typeof child === 'string') out.push(escaped(child, /[&<>\r]/g));
    else write(child, known, false, out);
  }
  // Empty elements get an end tag too: <a/> becomes <a></a>.
  out.push(`</${element.name}>`);
}

/** An element with all within it, as everybody writes it who signs or checks it. */
export function canonicalXml(element: SignedElement): string {
  const out: string[] = [];
  write(element, new Map(), true, out);
  return out.join('');
}
