import { decodeXml } from './entities.ts';
import { EasySAXEvent, StaxParser } from './StaxParser.ts';

export type AttributeMap = Record<string, string>;
/** Gives the attributes of the current tag; true for a tag without any. */
export type AttributeGetter = () => AttributeMap | true;
export type EntityDecoder = (text: string) => string;
/** Gives the markup of the current tag as it was written. */
export type NodeTextGetter = () => string;

export interface SaxOptions {
  /** Takes the place of the built-in decoder. */
  entityDecode?: EntityDecoder;
  /** Attribute values are decoded as they are collected. */
  autoEntity?: boolean;
  /** The alias of the default namespace. */
  defaultNS?: string;
  /** Namespace address to alias. */
  ns?: Record<string, string>;
}

type TextHandler = (text: string) => void;

interface Handlers {
  startNode: (name: string, attributes: AttributeGetter, isSelfClosing: boolean, nodeText: NodeTextGetter) => void;
  endNode: (name: string, isSelfClosing: boolean, nodeText: NodeTextGetter) => void;
  text: TextHandler;
  textNode: TextHandler;
  error: TextHandler;
  cdata: TextHandler;
  /** May give an alias for a namespace that has none. */
  unknownNS: (address: string) => string | undefined;
  attention: TextHandler;
  question: TextHandler;
  comment: TextHandler;
}

/** Prefix to namespace alias; false where a prefix is bound to a namespace without one. */
type Matrix = Record<string, string | false | undefined>;

const cloneMatrixNS = (matrix: Matrix): Matrix => Object.assign(Object.create(null), matrix);
const nothing = (): void => {};

/** Runs through a text and calls a handler for each tag, text, section and comment. */
export class EasySAXParser {
  isAutoEntity = true;
  isNamespace = false;
  private decode: EntityDecoder = decodeXml;
  private defaultNS = '';
  private useNS: Record<string, string> = {};
  private readonly handlers: Partial<Handlers> = { cdata: nothing };

  // The current start tag: its names and values in turn, and the map that is built of them when somebody asks.
  private readonly nodeParseAttrMap: string[] = [];
  private nodeParseAttrSize = 0;
  private nodeParseAttrResult: AttributeMap | true | null = null;
  private nsmatrix: Matrix = Object.create(null);

  /** The decoder that contexts use on raw values. */
  readonly entityDecode: EntityDecoder = (text) => this.decode(text);

  setup(options: SaxOptions): void {
    if (options.entityDecode) this.decode = options.entityDecode;
    if (options.autoEntity !== undefined) this.isAutoEntity = options.autoEntity;
    if (options.defaultNS !== undefined) this.defaultNS = options.defaultNS;
    if (options.ns !== undefined) this.useNS = options.ns;
    this.isNamespace = this.defaultNS !== '' && Object.keys(this.useNS).length > 0;
  }

  on<Name extends keyof Handlers>(name: Name, handler: Handlers[Name]): void {
    this.handlers[name === 'text' ? 'textNode' : name] = handler as never;
  }

  /** Push reading of a whole text. What is not well formed goes to the error handler, and reading goes on. */
  parse(text: string): void {
    this.run(text, true);
  }

  /** Pull reading with the same handlers; nothing is checked. */
  staxParseWithEvents(text: string): void {
    this.run(text, false);
  }

  private run(text: string, isChecked: boolean): void {
    const reader = new StaxParser(text);
    const { handlers } = this;
    // The open elements, with the matrix that holds outside each.
    const open: { name: string; outer: Matrix }[] = [];
    this.nsmatrix = cloneMatrixNS(this.isNamespace ? { xmlns: this.defaultNS } : {});
    while (reader.Read()) {
      switch (reader.eventType) {
        case EasySAXEvent.START_ELEMENT: {
          const { name } = reader;
          const from = reader.index - name.length - 1;
          open.push({ name, outer: this.nsmatrix });
          this.readAttributes(reader);
          const to = reader.index;
          if (this.isNamespace) this.upNSMATRIX();
          handlers.startNode?.(name, this.getAttrs, reader.isTagEnd, () => text.slice(from, to));
          break;
        }
        case EasySAXEvent.END_ELEMENT: {
          const { name, isTagStart, index } = reader;
          const opened = open.pop();
          if (isChecked && opened?.name !== name) {
            handlers.error?.(opened ? `</${name}> closes <${opened.name}>` : `</${name}> closes nothing`);
          }
          handlers.endNode?.(name, isTagStart, () => text.slice(text.lastIndexOf('<', index - 1), index));
          if (opened) this.nsmatrix = opened.outer;
          break;
        }
        case EasySAXEvent.CHARACTERS:
          handlers.textNode?.(reader.text);
          break;
        case EasySAXEvent.CDATA:
          handlers.cdata?.(reader.text);
          break;
        case EasySAXEvent.Comment:
          handlers.comment?.(reader.text);
          break;
        case EasySAXEvent.Attention:
          handlers.attention?.(reader.text);
          break;
        case EasySAXEvent.Question:
          handlers.question?.(reader.text);
          break;
      }
    }
    if (isChecked && (reader.stop || open.length > 0)) {
      handlers.error?.(open.length > 0 ? `<${open.at(-1)!.name}> is not closed` : 'the text ends within a tag');
    }
  }

  private readAttributes(reader: StaxParser): void {
    this.nodeParseAttrSize = 0;
    this.nodeParseAttrResult = null;
    while (reader.MoveToNextAttribute()) {
      this.nodeParseAttrMap[this.nodeParseAttrSize++] = reader.name;
      this.nodeParseAttrMap[this.nodeParseAttrSize++] = reader.text;
    }
  }

  /** Takes over the namespace bindings of the current tag, on a copy that holds for its element only. */
  private upNSMATRIX(): void {
    let matrix = this.nsmatrix;
    const bind = (prefix: string, alias: string | false): void => {
      if (matrix === this.nsmatrix) matrix = cloneMatrixNS(matrix);
      matrix[prefix] = alias;
    };
    for (let i = 0; i < this.nodeParseAttrSize; i += 2) {
      const name = this.nodeParseAttrMap[i]!;
      if (name !== 'xmlns' && !name.startsWith('xmlns:')) continue;
      const prefix = name === 'xmlns' ? name : name.slice(6);
      const address = this.nodeParseAttrMap[i + 1]!;
      const known = this.decode(address);
      const alias = Object.hasOwn(this.useNS, known) ? this.useNS[known] : this.handlers.unknownNS?.(address);
      if (alias) {
        if (matrix[prefix] !== alias) bind(prefix, alias);
      } else if (matrix[prefix]) {
        bind(prefix, false);
      }
    }
    this.nsmatrix = matrix;
  }

  private readonly getAttrs: AttributeGetter = () => {
    if (this.nodeParseAttrResult) return this.nodeParseAttrResult;
    if (this.nodeParseAttrSize === 0) return true;
    const attributes: AttributeMap = Object.create(null);
    for (let i = 0; i < this.nodeParseAttrSize; i += 2) {
      const name = this.attributeName(this.nodeParseAttrMap[i]!);
      const value = this.nodeParseAttrMap[i + 1]!;
      if (name !== null) attributes[name] = this.isAutoEntity ? this.decode(value) : value;
    }
    this.nodeParseAttrResult = attributes;
    return attributes;
  };

  /** An attribute's name under the aliases, or null for one of a namespace that nobody asked for. */
  private attributeName(name: string): string | null {
    const colon = name.indexOf(':');
    if (!this.isNamespace || colon <= 0) return name;
    // The entry of that name is the default namespace; the attributes themselves are declarations.
    const alias = name.startsWith('xmlns:') ? false : this.nsmatrix[name.slice(0, colon)];
    if (!alias || alias === 'xmlns') return null;
    const local = name.slice(colon + 1);
    return alias === this.defaultNS ? local : `${alias}:${local}`;
  }
}
