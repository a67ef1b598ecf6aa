import { named } from '#pravik/common/base/named.ts';
import { decodeXml } from '#pravik/common/xml/entities.ts';
import { EasySAXEvent, StaxParser } from '#pravik/common/xml/StaxParser.ts';

/** An element of an open-document part. Text stands between its children, as paragraphs need it. */
export class OdfElement {
  readonly name: string;
  /** Names and values in turn. */
  readonly attributes: string[];
  readonly content: (OdfElement | string)[];

  constructor(name: string, attributes: string[] = [], content: (OdfElement | string)[] = []) {
    this.name = name;
    this.attributes = attributes;
    this.content = content;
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

const longestShared = 24;
/** What lies deeper than any real document goes is left out. */
const deepest = 400;

/**
 * Reads a part; names get the prefixes that are usual for their namespaces. Nothing for a text without an element.
 * @param onCutOff called where the text ends before its elements do
 */
export function readOdf(text: string, onCutOff?: () => void): OdfElement | undefined {
  const parser = new StaxParser(text);
  const prefixes = new Map<string, string>();
  let names = new Map<string, string>();
  const usual = (name: string): string => {
    let known = names.get(name);
    if (known === undefined) {
      const colon = name.indexOf(':');
      const prefix = prefixes.get(name.slice(0, Math.max(colon, 0)));
      known = prefix ? `${prefix}:${name.slice(colon + 1)}` : name;
      names.set(name, known);
    }
    return known;
  };
  /** Most values stand in many elements: the last ones are taken again. */
  const lastValues: string[] = new Array(256).fill('');
  const shared = (value: string): string => {
    const { length } = value;
    if (length > longestShared) return value;
    const place = (length * 31 + value.charCodeAt(length - 1) * 7 + value.charCodeAt(length >> 1)) & 255;
    if (lastValues[place] !== value) lastValues[place] = value;
    return lastValues[place]!;
  };
  const nothing: string[] = [];
  const readAttributes = (): string[] => {
    let count = 0;
    while (parser.MoveToNextAttribute()) {
      const attribute = parser.name;
      if (attribute.startsWith('xmlns')) {
        const prefix = usualPrefix(parser.text);
        const own = attribute.slice(6);
        if (prefix === undefined || prefixes.get(own) === prefix) continue;
        prefixes.set(own, prefix);
        names = new Map();
      } else {
        words[count++] = attribute;
        words[count++] = shared(parser.GetValueDecodeXml());
      }
    }
    for (let i = 0; i < count; i += 2) words[i] = usual(words[i]!);
    return count > 0 ? words.slice(0, count) : nothing;
  };
  // A large sheet has millions of elements. Lists that grow take several times their room, so that each is cut out of
  // these when its element ends.
  const words: string[] = [];
  const parts: (OdfElement | string)[] = [];
  const open: { readonly name: string; readonly attributes: string[]; readonly start: number }[] = [];
  let root: OdfElement | undefined;
  const close = (): void => {
    const ended = open.pop();
    if (!ended) return;
    const content = parts.length > ended.start ? parts.splice(ended.start) : [];
    const element = new OdfElement(ended.name, ended.attributes, content);
    if (open.length > 0 && open.length < deepest) parts.push(element);
    else if (open.length === 0) root ??= element;
  };
  while (parser.Read()) {
    switch (parser.eventType) {
      case EasySAXEvent.START_ELEMENT: {
        const { name } = parser;
        const attributes = readAttributes();
        open.push({ name: usual(name), attributes, start: parts.length });
        break;
      }
      case EasySAXEvent.END_ELEMENT:
        close();
        break;
      case EasySAXEvent.CHARACTERS:
        if (open.length > 0) parts.push(decodeXml(parser.text));
        break;
      case EasySAXEvent.CDATA:
        if (open.length > 0) parts.push(parser.text);
        break;
    }
  }
  while (open.length > 0) close();
  if (parser.stop) onCutOff?.();
  return root;
}
