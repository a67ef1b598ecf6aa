import { named } from '#pravik/common/base/named.ts';
import { decodeXml } from '#pravik/common/xml/entities.ts';
import { EasySAXEvent, StaxParser } from '#pravik/common/xml/StaxParser.ts';

/** An element of an open-document part. Text stands between its children, as paragraphs need it. */
export class OdfElement {
  readonly name: string;
  /** Names and values in turn. */
  readonly attributes: string[] = [];
  readonly content: (OdfElement | string)[] = [];

  constructor(name: string) {
    this.name = name;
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
  const readStart = (): OdfElement => {
    const { name } = parser;
    const attributes: string[] = [];
    while (parser.MoveToNextAttribute()) {
      const attribute = parser.name;
      if (attribute.startsWith('xmlns')) {
        const prefix = usualPrefix(parser.text);
        const own = attribute.slice(6);
        if (prefix === undefined || prefixes.get(own) === prefix) continue;
        prefixes.set(own, prefix);
        names = new Map();
      } else attributes.push(attribute, parser.GetValueDecodeXml());
    }
    const element = new OdfElement(usual(name));
    for (let i = 0; i < attributes.length; i += 2) element.attributes.push(usual(attributes[i]!), attributes[i + 1]!);
    return element;
  };
  const open: OdfElement[] = [];
  let root: OdfElement | undefined;
  while (parser.Read()) {
    const parent = open[open.length - 1];
    switch (parser.eventType) {
      case EasySAXEvent.START_ELEMENT: {
        const element = readStart();
        if (open.length < deepest) parent?.content.push(element);
        root ??= element;
        open.push(element);
        break;
      }
      case EasySAXEvent.END_ELEMENT:
        open.pop();
        break;
      case EasySAXEvent.CHARACTERS:
        parent?.content.push(decodeXml(parser.text));
        break;
      case EasySAXEvent.CDATA:
        parent?.content.push(parser.text);
        break;
    }
  }
  if (parser.stop) onCutOff?.();
  return root;
}
