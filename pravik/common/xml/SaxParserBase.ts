import { type AttributeGetter, EasySAXParser, type EntityDecoder, type NodeTextGetter } from './EasySAXParser.ts';

/** What reads the content of an element. Each operation is optional. */
export interface ParseContext {
  /** Gives the context for the element's content, or nothing to pass over the element with all it holds. */
  onStartNode?(
    name: string,
    attributes: AttributeGetter,
    decode: EntityDecoder,
    isSelfClosing: boolean,
    nodeText: NodeTextGetter,
  ): ParseContext | null | undefined;
  /** Called when an element within this one ends, with the context that read it. */
  onEndNode?(
    context: ParseContext,
    name: string,
    decode: EntityDecoder,
    isSelfClosing: boolean,
    nodeText: NodeTextGetter,
  ): void;
  onTextNode?(text: string, decode: EntityDecoder): void;
}

/** Hands a text to a stack of contexts, each of which decides which child elements it reads. */
export class SaxParserBase {
  depth = 0;
  /** The depth at which passing over ends; null while reading. */
  depthSkip: number | null = null;
  context: ParseContext | null = null;
  contextStack: ParseContext[] = [];
  /** What was not well formed, in the order of reading. */
  errors: string[] = [];
  private decode: EntityDecoder = (text) => text;

  parse(text: string, context: ParseContext): void {
    const parser = new EasySAXParser();
    parser.setup({ autoEntity: false });
    this.decode = parser.entityDecode;
    this.context = context;
    this.contextStack = [context];
    parser.on('error', (message) => this.onError(message));
    parser.on('startNode', (name, attributes, isSelfClosing, nodeText) =>
      this.onStartNode(name, attributes, isSelfClosing, nodeText),
    );
    parser.on('textNode', (content) => this.onTextNode(content));
    parser.on('endNode', (name, isSelfClosing, nodeText) => this.onEndNode(name, isSelfClosing, nodeText));
    parser.parse(text);
  }

  onError(message: string): void {
    this.errors.push(message);
  }

  onStartNode(name: string, attributes: AttributeGetter, isSelfClosing: boolean, nodeText: NodeTextGetter): void {
    this.depth++;
    if (this.isSkip() || !this.context) return;
    let next: ParseContext | null | undefined = this.context;
    if (this.context.onStartNode) {
      next = this.context.onStartNode(name, attributes, this.decode, isSelfClosing, nodeText);
      if (!next) this.skip();
    }
    if (next && !isSelfClosing) {
      this.context = next;
      this.contextStack.push(next);
    }
  }

  onTextNode(text: string): void {
    if (!this.isSkip()) this.context?.onTextNode?.(text, this.decode);
  }

  onEndNode(name: string, isSelfClosing: boolean, nodeText: NodeTextGetter): void {
    this.depth--;
    if (this.depthSkip !== null) {
      if (this.depth <= this.depthSkip) this.depthSkip = null;
      return;
    }
    const ended = this.context;
    if (!isSelfClosing) {
      this.contextStack.pop();
      this.context = this.contextStack.at(-1) ?? null;
    }
    if (ended) this.context?.onEndNode?.(ended, name, this.decode, isSelfClosing, nodeText);
  }

  isSkip(): boolean {
    return this.depthSkip !== null;
  }

  /** Passes over the element that has just begun. */
  skip(): void {
    this.depthSkip = this.depth - 1;
  }
}
