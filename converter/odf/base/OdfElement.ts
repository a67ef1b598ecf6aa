import { named } from '#pravik/common/base/named.ts';
import { decodeXml } from '#pravik/common/xml/entities.ts';
import { EasySAXEvent, StaxParser } from '#pravik/common/xml/StaxParser.ts';

type Content = (OdfElement | string)[];

/** An element of an open-document part. Text stands between its children, as paragraphs need it. */
export class OdfElement {
  readonly name: string;
  /** Names and values in turn. */
  readonly attributes: string[];
  private readonly inside: Content | (() => Content);

  /** @param inside what the element holds, or how that is read whenever somebody asks */
  constructor(name: string, attributes: string[] = [], inside: Content | (() => Content) = []) {
    this.name = name;
    this.attributes = attributes;
    this.inside = inside;
  }

  get content(): Content {
    return typeof this.inside === 'function' ? this.inside() : this.inside;
  }

  get(name: string): string | undefined {
    const { attributes } = this;
    for (let i = 0; i < attributes.length; i += 2) if (attributes[i] === name) return attributes[i + 1];
    return undefined;
  }

  /** A whole number between two bounds. */
  count(name: string, least: number, most: number, missing = least): number {
    const value = Number.parseInt(this.get(name) ?? '', 10);
    return Number.isNaN(value) ? missing : Math.min(Math.max(value, least), most);
  }

  get children(): OdfElement[] {
    return this.content.filter((part) => part instanceof OdfElement);
  }

  child(name: string): OdfElement | undefined {
    for (const part of this.content) if (part instanceof OdfElement && part.name === name) return part;
    return undefined;
  }

  all(name: string): OdfElement[] {
    return this.children.filter((child) => child.name === name);
  }

  /** Every element of a name below this one, in the order of the file. */
  *descendants(name: string): Generator<OdfElement> {
    for (const child of this.children) {
      if (child.name === name) yield child;
      yield* child.descendants(name);
    }
  }

  /** All letters, those of the children too. */
  get text(): string {
    return this.content.map((part) => (typeof part === 'string' ? part : part.text)).join('');
  }
}

/** A cell with nothing but lines of text. */
const isPlainCell = (part: OdfElement | string): boolean =>
  typeof part === 'string' || part.content.every((line) => typeof line === 'string' || line.name === 'text:p');

const oasis = /^urn:oasis:names:tc:opendocument:xmlns:([\w-]+):/;
const shortNames: Readonly<Record<string, string>> = named({
  drawing: 'draw',
  'xsl-fo-compatible': 'fo',
  'svg-compatible': 'svg',
  'smil-compatible': 'smil',
  datastyle: 'number',
  animation: 'anim',
  'http://www.w3.org/1999/xlink': 'xlink',
  'http://purl.org/dc/elements/1.1/': 'dc',
});
const usualPrefix = (uri: string): string | undefined => {
  const key = oasis.exec(uri)?.[1] ?? uri;
  return shortNames[key] ?? (key === uri ? undefined : key);
};

/** What lies deeper than any real document goes is left out. */
const deepest = 400;
/** Letters of an attribute that others may have, too. */
const longestShared = 24;
const rowName = 'table:table-row';
const sheetsName = 'office:spreadsheet';

/** Reads a part; names get the prefixes that are usual for their namespaces. */
class OdfReader {
  private readonly text: string;
  private readonly onCutOff: (() => void) | undefined;
  private readonly prefixes = new Map<string, string>();
  private names = new Map<string, string>();
  /** The attributes of an element that is being read. Lists that grow take several times their room. */
  private readonly words: string[] = [];
  /** Most values stand in many elements: the last ones are taken again. */
  private readonly lastValues: string[] = new Array(256).fill('');
  /** The row that was asked for last, and what it holds. */
  private lastRow = -1;
  private lastCells: Content = [];
  /** Rows with more than plain cells, by their places: who knows an element by itself must find the same one again. */
  private readonly kept = new Map<number, Content>();
  /** Where some marks stand next behind the place that was last looked at. */
  private readonly nextMarks = new Map<string, number>();

  constructor(text: string, onCutOff?: () => void) {
    this.text = text;
    this.onCutOff = onCutOff;
  }

  private usual(name: string): string {
    let known = this.names.get(name);
    if (known === undefined) {
      const colon = name.indexOf(':');
      const prefix = this.prefixes.get(name.slice(0, Math.max(colon, 0)));
      known = prefix ? `${prefix}:${name.slice(colon + 1)}` : name;
      this.names.set(name, known);
    }
    return known;
  }

  private shared(value: string): string {
    const { length } = value;
    if (length > longestShared) return value;
    const place = (length * 31 + value.charCodeAt(length - 1) * 7 + value.charCodeAt(length >> 1)) & 255;
    if (this.lastValues[place] !== value) this.lastValues[place] = value;
    return this.lastValues[place]!;
  }

  private declare(name: string, uri: string): void {
    const prefix = usualPrefix(uri);
    const own = name.slice(6);
    if (prefix === undefined || this.prefixes.get(own) === prefix) return;
    this.prefixes.set(own, prefix);
    this.names = new Map();
  }

  private attributes(parser: StaxParser): string[] {
    const { words } = this;
    let count = 0;
    while (parser.MoveToNextAttribute()) {
      const { name } = parser;
      if (name.startsWith('xmlns')) this.declare(name, parser.text);
      else {
        words[count++] = name;
        words[count++] = this.shared(parser.GetValueDecodeXml());
      }
    }
    for (let i = 0; i < count; i += 2) words[i] = this.usual(words[i]!);
    return words.slice(0, count);
  }

  private next(mark: string, from: number): number {
    let place = this.nextMarks.get(mark) ?? -1;
    if (place < from) {
      place = this.text.indexOf(mark, from);
      if (place < 0) place = Number.POSITIVE_INFINITY;
      this.nextMarks.set(mark, place);
    }
    return place;
  }

  /**
   * Where the row ends that has just begun; nothing for one that cannot be passed over. A large sheet has millions of
   * elements, which no phone holds at once.
   */
  private endOfRow({ index, isTagEnd }: StaxParser, name: string): number | undefined {
    if (isTagEnd) return undefined;
    const end = this.next(`</${name}>`, index);
    const isPlain = end < Math.min(this.next(`<${name}`, index), this.next('<!', index));
    return isPlain ? end : undefined;
  }

  private cells(from: number, to: number): Content {
    if (this.lastRow !== from) {
      const known = this.kept.get(from);
      const cells = known ?? this.content(from, to);
      if (!known && !cells.every(isPlainCell)) this.kept.set(from, cells);
      this.lastRow = from;
      this.lastCells = cells;
    }
    return this.lastCells;
  }

  /** What stands between two places. */
  content(from = 0, to = this.text.length): Content {
    const parser = new StaxParser(this.text);
    if (from > 0) parser.index = from;
    parser.length = to;
    const parts: Content = [];
    const open: { readonly name: string; readonly attributes: string[]; readonly start: number }[] = [];
    let sheets = 0;
    const close = (inside?: () => Content): void => {
      const ended = open.pop();
      if (!ended) return;
      const content = inside ?? (parts.length > ended.start ? parts.splice(ended.start) : []);
      if (ended.name === sheetsName) sheets--;
      if (open.length < deepest) parts.push(new OdfElement(ended.name, ended.attributes, content));
    };
    while (parser.Read()) {
      switch (parser.eventType) {
        case EasySAXEvent.START_ELEMENT: {
          const own = parser.name;
          const attributes = this.attributes(parser);
          const name = this.usual(own);
          open.push({ name, attributes, start: parts.length });
          if (name === sheetsName) sheets++;
          const start = parser.index;
          const end = sheets > 0 && name === rowName ? this.endOfRow(parser, own) : undefined;
          if (end === undefined) break;
          parser.index = end;
          parser.Read();
          close(() => this.cells(start, end));
          break;
        }
        case EasySAXEvent.END_ELEMENT:
          close();
          break;
        case EasySAXEvent.CHARACTERS:
          parts.push(decodeXml(parser.text));
          break;
        case EasySAXEvent.CDATA:
          parts.push(parser.text);
          break;
      }
    }
    if (parser.stop) this.onCutOff?.();
    while (open.length > 0) close();
    return parts;
  }
}

/**
 * Reads a part. Nothing for a text without an element.
 * @param onCutOff called where the text ends before its elements do
 */
export const readOdf = (text: string, onCutOff?: () => void): OdfElement | undefined =>
  new OdfReader(text, onCutOff).content().find((part) => part instanceof OdfElement);
