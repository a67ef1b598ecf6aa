import { decodeXml, encodeXml } from '../xml/entities.ts';

// Data of a file that belongs to somebody else: all that nobody changes goes back to the letter. So elements keep the text
// of their tags, and between them stands what stood there.

interface Attribute {
  readonly prefix: string;
  readonly name: string;
  /** Where the value stands in the tag. */
  from: number;
  to: number;
}

const xmlNamespace = 'http://www.w3.org/XML/1998/namespace';
/** Whoever walks through a tree goes as deep as it does. */
const mostNested = 500;

/** A value as it can stand in either kind of quotes. Plain breaks and tabs would be read as blanks. */
export const attributeText = (value: string): string =>
  encodeXml(value).replace(/["'\t\n\r]/g, (sign) => `&#${sign.charCodeAt(0)};`);

const attributesIn = (tag: string): readonly Attribute[] =>
  [...tag.matchAll(/\s(?:([^\s:=]+):)?([^\s:=]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g)].map(
    ({ 0: whole, 1: prefix = '', 2: name, 3: plain, 4: single = '', index }) => {
      const to = index + whole.length - 1;
      return { prefix, name: name!, from: to - (plain ?? single).length, to };
    },
  );

/** An element with the text of its tags. */
export class XmlNode {
  readonly prefix: string;
  readonly name: string;
  readonly parent: XmlNode | null;
  /** Elements, and the text, comments and sections between them as they were written. */
  children: (XmlNode | string)[] = [];
  /** The start tag without its end. */
  private tag: string;
  /** The end tag as it was written. */
  endTag = '';
  /** What ends the start tag, where the element has no content. */
  private readonly ending: string;
  private read: readonly Attribute[] | null = null;

  constructor(tag: string, parent: XmlNode | null) {
    this.ending = /\s*\/?$/.exec(tag)![0];
    this.tag = tag.slice(0, tag.length - this.ending.length);
    this.parent = parent;
    const [, prefix, name] = /^(?:([^\s:]*):)?(\S*)/.exec(this.tag)!;
    this.prefix = prefix ?? '';
    this.name = name!;
  }

  /** A new element with attributes that have no prefix. */
  static make(name: string, values: Readonly<Record<string, string>>): XmlNode {
    let tag = name;
    for (const key in values) tag += ` ${key}="${attributeText(values[key]!)}"`;
    return new XmlNode(`${tag}/`, null);
  }

  /** Of long lists, most are never asked for. */
  private get attributes(): readonly Attribute[] {
    this.read ??= attributesIn(this.tag);
    return this.read;
  }

  get fullName(): string {
    return this.prefix ? `${this.prefix}:${this.name}` : this.name;
  }

  get isClosed(): boolean {
    return this.ending.endsWith('/');
  }

  /** The namespace that a prefix stands for here; an attribute without one has none. */
  namespaceOf(prefix: string): string {
    if (prefix === 'xml') return xmlNamespace;
    for (let node: XmlNode | null = this; node; node = node.parent) {
      const found = node.attributes.find((one) =>
        prefix ? one.prefix === 'xmlns' && one.name === prefix : !one.prefix && one.name === 'xmlns',
      );
      if (found) return decodeXml(node.tag.slice(found.from, found.to));
    }
    return '';
  }

  get namespace(): string {
    return this.namespaceOf(this.prefix);
  }

  /** The prefixes that the element declares, each with its namespace. */
  *declared(): Iterable<[prefix: string, namespace: string]> {
    for (const { prefix, name, from, to } of this.attributes) {
      if (prefix === 'xmlns') yield [name, decodeXml(this.tag.slice(from, to))];
    }
  }

  private attribute(name: string, namespace: string): Attribute | undefined {
    return this.attributes.find(
      (one) => one.name === name && (one.prefix ? this.namespaceOf(one.prefix) : '') === namespace,
    );
  }

  getAttribute(name: string, namespace = ''): string | null {
    const found = this.attribute(name, namespace);
    return found ? decodeXml(this.tag.slice(found.from, found.to)) : null;
  }

  /** Changes an attribute that is there. */
  setAttribute(name: string, namespace: string, value: string): void {
    const found = this.attribute(name, namespace);
    if (!found) return;
    const written = attributeText(value);
    this.tag = this.tag.slice(0, found.from) + written + this.tag.slice(found.to);
    const longer = written.length - (found.to - found.from);
    for (const one of this.attributes) {
      if (one.from > found.from) one.from += longer;
      if (one.to > found.from) one.to += longer;
    }
  }

  /** Sets an attribute without a prefix, which may be new, or takes it away. */
  putAttribute(name: string, value: string | null): void {
    const found = this.attribute(name, '');
    if (found && value !== null) {
      if (this.getAttribute(name) !== value) this.setAttribute(name, '', value);
      return;
    }
    if (found) {
      const start = this.tag.slice(0, found.from).search(/\s+[^\s=]+\s*=\s*["']$/);
      this.tag = this.tag.slice(0, start) + this.tag.slice(found.to + 1);
    } else if (value !== null) this.tag += ` ${name}="${attributeText(value)}"`;
    this.read = null;
  }

  *elements(): Iterable<XmlNode> {
    for (const child of this.children) if (typeof child !== 'string') yield child;
  }

  /** The text of the element and of all within it. */
  getText(): string {
    return this.children.map((child) => (typeof child === 'string' ? plainText(child) : child.getText())).join('');
  }

  /** Puts a text in the place of all content. */
  setText(text: string): void {
    this.children = text ? [encodeXml(text)] : [];
  }

  toString(): string {
    const { tag, children, ending } = this;
    if (children.length === 0 && this.isClosed) return `<${tag}${ending}>`;
    return `<${tag}${this.isClosed ? '' : ending}>${children.join('')}${this.endTag || `</${this.fullName}>`}`;
  }
}

/** What a person reads of the text between two elements. */
function plainText(source: string): string {
  if (!source.includes('<')) return decodeXml(source);
  return source
    .replace(/<!--[\s\S]*?-->|<\?[\s\S]*?\?>/g, '')
    .split(/<!\[CDATA\[([\s\S]*?)\]\]>/)
    .map((part, index) => (index % 2 ? part : decodeXml(part)))
    .join('');
}

/** The end of a tag that begins at a place: quoted values may hold any character. */
function endOfTag(source: string, from: number): number {
  for (let at = from; at < source.length; at++) {
    const letter = source[at];
    if (letter === '>') return at;
    if (letter === '"' || letter === "'") {
      at = source.indexOf(letter, at + 1);
      if (at < 0) return -1;
    }
  }
  return -1;
}

const enclosed = [
  ['<!--', '-->'],
  ['<![CDATA[', ']]>'],
  ['<?', '?>'],
] as const;

/** A piece of data: its root, and what stands around that. */
export class XmlTree {
  private constructor(
    readonly root: XmlNode,
    private readonly before: string,
    private readonly after: string,
  ) {}

  /** Null for a text that isn't whole. */
  static parse(source: string): XmlTree | null {
    const around: [before: string, after: string] = ['', ''];
    let root: XmlNode | null = null;
    /** The elements that are open, the innermost last. */
    const open: XmlNode[] = [];
    const add = (text: string): void => {
      const parent = open.at(-1);
      if (!text) return;
      if (parent) parent.children.push(text);
      else around[root ? 1 : 0] += text;
    };
    let at = 0;
    for (let start = source.indexOf('<'); start >= 0; start = source.indexOf('<', at)) {
      add(source.slice(at, start));
      const section = enclosed.find(([opening]) => source.startsWith(opening, start));
      const end = section
        ? source.indexOf(section[1], start + section[0].length) + section[1].length - 1
        : endOfTag(source, start + 1);
      if (end < start + 2) return null;
      at = end + 1;
      const tag = source.slice(start + 1, end);
      if (section) add(source.slice(start, at));
      // Data of documents has no entities of its own; what declares some is left alone.
      else if (tag[0] === '!') return null;
      else if (tag[0] === '/') {
        const node = open.pop();
        if (!node || tag.slice(1).trimEnd() !== node.fullName) return null;
        node.endTag = source.slice(start, at);
      } else {
        const parent = open.at(-1) ?? null;
        const node = new XmlNode(tag, parent);
        if (!node.name || (!parent && root)) return null;
        parent?.children.push(node);
        root ??= node;
        if (!node.isClosed) open.push(node);
        if (open.length > mostNested) return null;
      }
    }
    return root && open.length === 0 ? new XmlTree(root, around[0], around[1] + source.slice(at)) : null;
  }

  toString(): string {
    return this.before + this.root.toString() + this.after;
  }
}
