import { decodeXml, encodeXml } from './entities.ts';

export const EasySAXEvent = {
  Unknown: 0,
  START_ELEMENT: 1,
  END_ELEMENT: 2,
  CHARACTERS: 3,
  CDATA: 4,
  Comment: 5,
  /** A declaration: `<!DOCTYPE …>`. */
  Attention: 6,
  /** A processing instruction: `<?xml …?>`. */
  Question: 7,
} as const;
export type EasySAXEvent = (typeof EasySAXEvent)[keyof typeof EasySAXEvent];

const ampersand = 0x26;
const less = 0x3c;
const greater = 0x3e;
const slash = 0x2f;
const equals = 0x3d;
const colon = 0x3a;

const isSpace = (code: number): boolean => code === 0x20 || (code >= 9 && code <= 13);

/** What an element name may hold: ASCII letters and digits, "-", ".", ":" and "_". */
const nameCharacters = new Uint8Array(128);
for (const letter of 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-.:_') {
  nameCharacters[letter.charCodeAt(0)] = 1;
}

/** A place in the text, as `getState` gives it and `setState` takes it. */
export interface StaxState {
  depth: number;
  eventType: EasySAXEvent;
  index: number;
  isInAttr: boolean;
  isTagEnd: boolean;
  isTagStart: boolean;
  length: number;
  name: string;
  stop: boolean;
  text: string;
  value: string;
  /** Where the current start tag begins. */
  tagAt: number;
  /** Where the name and the value begin and end. */
  spans: readonly [number, number, number, number];
}

/**
 * Reads XML by request: the caller moves from element to element and from attribute to attribute, and only the names and
 * values that it asks for are cut out of the text.
 */
export class StaxParser<Part = unknown, Context = unknown> {
  readonly xml: string;
  readonly part: Part | undefined;
  private readonly context: Context | undefined;

  depth = 0;
  eventType: EasySAXEvent = EasySAXEvent.Unknown;
  index = 0;
  isInAttr = false;
  isTagEnd = false;
  isTagStart = false;
  length: number;
  stop = false;
  private tagAt = 0;
  // The current name and value as spans of the text: they are cut out when somebody asks.
  private nameFrom = 0;
  private nameTo = 0;
  private valueFrom = 0;
  private valueTo = 0;

  constructor(xml: string, part?: Part, context?: Context) {
    this.xml = xml;
    this.part = part;
    this.context = context;
    this.length = xml.length;
    // A byte-order mark is no text.
    if (xml.charCodeAt(0) === 0xfeff) this.index = 1;
  }

  get name(): string {
    return this.xml.slice(this.nameFrom, this.nameTo);
  }

  /** The raw value of the current attribute, or the raw character data. */
  get text(): string {
    return this.xml.slice(this.valueFrom, this.valueTo);
  }

  get value(): string {
    return this.text;
  }

  /** Moves one event on; false at the end. */
  Read(): boolean {
    if (this.isInAttr) this.skipAttributes();
    if (this.stop) return false;
    if (this.isTagEnd) {
      // A tag that closes itself ends as an event of its own, under the element's name again.
      this.isTagEnd = false;
      this.isTagStart = true;
      this.parseName(this.tagAt);
      this.eventType = EasySAXEvent.END_ELEMENT;
      return true;
    }
    this.isTagStart = false;
    if (this.eventType === EasySAXEvent.END_ELEMENT) this.depth--;
    const { xml, index } = this;
    if (index >= this.length) {
      this.eventType = EasySAXEvent.Unknown;
      return this.end(this.depth > 0);
    }
    return xml.charCodeAt(index) === less ? this.readMarkup(index) : this.readCharacters(index);
  }

  private end(isCutOff: boolean): false {
    this.stop = isCutOff;
    this.index = this.length;
    return false;
  }

  private readCharacters(from: number): boolean {
    const next = this.xml.indexOf('<', from);
    this.valueFrom = from;
    this.valueTo = next < 0 ? this.length : next;
    this.index = this.valueTo;
    this.eventType = EasySAXEvent.CHARACTERS;
    return true;
  }

  private readMarkup(at: number): boolean {
    switch (this.xml.charCodeAt(at + 1)) {
      case slash:
        return this.readEndTag(at);
      case 0x21:
        return this.readDeclaration(at);
      case 0x3f:
        return this.readSpan(at + 2, '?>', EasySAXEvent.Question);
    }
    const behindName = this.parseName(at);
    if (behindName < 0) return this.end(true);
    this.tagAt = at;
    this.index = behindName;
    this.isInAttr = true;
    this.depth++;
    this.eventType = EasySAXEvent.START_ELEMENT;
    return true;
  }

  private readEndTag(at: number): boolean {
    const end = this.xml.indexOf('>', at + 2);
    if (end < 0) return this.end(true);
    this.nameFrom = at + 2;
    this.nameTo = end;
    while (isSpace(this.xml.charCodeAt(this.nameTo - 1))) this.nameTo--;
    this.index = end + 1;
    this.eventType = EasySAXEvent.END_ELEMENT;
    return true;
  }

  private readDeclaration(at: number): boolean {
    const { xml } = this;
    if (xml.startsWith('<!--', at)) return this.readSpan(at + 4, '-->', EasySAXEvent.Comment);
    if (xml.startsWith('<![CDATA[', at)) return this.readSpan(at + 9, ']]>', EasySAXEvent.CDATA);
    // A document type may hold declarations of its own between brackets. They are passed over.
    let end = xml.indexOf('>', at);
    const subset = xml.indexOf('[', at);
    if (subset >= 0 && subset < end) {
      const behind = xml.indexOf(']', subset);
      end = behind < 0 ? -1 : xml.indexOf('>', behind);
    }
    if (end < 0) return this.end(true);
    this.valueFrom = at + 2;
    this.valueTo = end;
    this.index = end + 1;
    this.eventType = EasySAXEvent.Attention;
    return true;
  }

  private readSpan(from: number, closing: string, eventType: EasySAXEvent): boolean {
    const end = this.xml.indexOf(closing, from);
    if (end < 0) return this.end(true);
    this.valueFrom = from;
    this.valueTo = end;
    this.index = end + closing.length;
    this.eventType = eventType;
    return true;
  }

  /** Reads the name behind a "<" and returns the position after it; −1 for a name with other than ASCII characters. */
  parseNode(at: number): number {
    const { xml, length } = this;
    let i = at + 1;
    while (i < length) {
      const code = xml.charCodeAt(i);
      if (code < 128 && nameCharacters[code] === 1) {
        i++;
        continue;
      }
      if (code !== greater && code !== slash && !isSpace(code)) return -1;
      this.nameFrom = at + 1;
      this.nameTo = i;
      return i;
    }
    return -1;
  }

  /** Like `parseNode`, but parts that others made may hold names in any letters. */
  private parseName(at: number): number {
    const end = this.parseNode(at);
    if (end >= 0) return end;
    const { xml, length } = this;
    for (let i = at + 1; i < length; i++) {
      const code = xml.charCodeAt(i);
      if (code !== greater && code !== slash && !isSpace(code)) continue;
      this.nameFrom = at + 1;
      this.nameTo = i;
      return i;
    }
    return -1;
  }

  /** Moves to the next attribute of the current start tag; false behind the last one. */
  MoveToNextAttribute(): boolean {
    if (!this.isInAttr) return false;
    const { xml, length } = this;
    const from = this.index;
    for (let i = from; i < length; i++) {
      const code = xml.charCodeAt(i);
      if (code === equals && i + 1 < length) {
        // Space may stand between the sign and the quote.
        let open = i + 1;
        while (isSpace(xml.charCodeAt(open))) open++;
        const close = xml.indexOf(xml[open]!, open + 1);
        if (open >= length || close < 0) break;
        let nameFrom = from;
        let nameTo = i;
        while (isSpace(xml.charCodeAt(nameFrom))) nameFrom++;
        while (nameTo > nameFrom && isSpace(xml.charCodeAt(nameTo - 1))) nameTo--;
        this.nameFrom = nameFrom;
        this.nameTo = nameTo;
        this.valueFrom = open + 1;
        this.valueTo = close;
        this.index = close + 1;
        return true;
      }
      if (code === greater || (code === slash && xml.charCodeAt(i + 1) === greater)) {
        this.isTagEnd = code === slash;
        this.index = i + (this.isTagEnd ? 2 : 1);
        this.isInAttr = false;
        return false;
      }
    }
    this.isInAttr = false;
    return this.end(true);
  }

  private skipAttributes(): void {
    const { xml } = this;
    // Most tags hold no ">" in their values: one look finds the end, unless a quote is open there.
    const end = xml.indexOf('>', this.index);
    if (end >= 0) {
      let quotes = 0;
      for (let i = this.index; i < end; i++) {
        const code = xml.charCodeAt(i);
        if (code === 0x22) quotes++;
        else if (code === 0x27) quotes = Number.NaN;
      }
      if (quotes % 2 === 0) {
        this.isInAttr = false;
        this.isTagEnd = end > this.index - 1 && xml.charCodeAt(end - 1) === slash;
        this.index = end + 1;
        return;
      }
    }
    while (this.MoveToNextAttribute());
  }

  /** Moves to the next start of an element; false at the end. */
  ReadNextNode(): boolean {
    while (this.Read()) if (this.eventType === EasySAXEvent.START_ELEMENT) return true;
    return false;
  }

  /** Moves to the next child of the element at that depth; false when the element ends. */
  ReadNextSiblingNode(depth: number): boolean {
    while (this.Read()) {
      if (this.eventType === EasySAXEvent.START_ELEMENT) {
        if (this.depth === depth + 1) return true;
      } else if (this.eventType === EasySAXEvent.END_ELEMENT && this.depth === depth) {
        return false;
      }
    }
    return false;
  }

  GetEventType(): EasySAXEvent {
    return this.eventType;
  }

  GetDepth(): number {
    return this.depth;
  }

  /** Whether the current start tag closes itself. The reader stays where it is. */
  IsEmptyNode(): boolean {
    if (!this.isInAttr) return this.isTagEnd;
    const state = this.getState();
    this.skipAttributes();
    const isEmpty = this.isTagEnd;
    this.setState(state);
    return isEmpty;
  }

  GetName(): string {
    return this.name;
  }

  GetNameNoNS(): string {
    const { xml, nameTo } = this;
    for (let i = this.nameFrom; i < nameTo; i++) if (xml.charCodeAt(i) === colon) return xml.slice(i + 1, nameTo);
    return this.name;
  }

  GetValue(): string {
    return this.text;
  }

  /** The value with its entities resolved; line breaks that were written as such count as blanks in an attribute. */
  GetValueDecodeXml(): string {
    const { text } = this;
    if (this.eventType !== EasySAXEvent.START_ELEMENT) return decodeXml(text);
    return this.isPlain() ? text : decodeXml(text.replace(/\r\n|[\t\n\r]/g, ' '));
  }

  /** Whether a value stands for itself, as most names and numbers do. */
  private isPlain(): boolean {
    const { xml, valueTo } = this;
    for (let at = this.valueFrom; at < valueTo; at++) {
      const code = xml.charCodeAt(at);
      if (code < 0x20 || code === ampersand) return false;
    }
    return true;
  }

  /** The value as a whole number; NaN when it is none. */
  GetValueInt(): number {
    const { xml, valueFrom, valueTo } = this;
    let number = 0;
    for (let i = valueFrom; i < valueTo; i++) {
      const digit = xml.charCodeAt(i) - 0x30;
      if (digit < 0 || digit > 9 || i - valueFrom > 14) return Number.parseInt(this.text, 10);
      number = number * 10 + digit;
    }
    return valueTo > valueFrom ? number : Number.NaN;
  }

  /** How many attributes the current start tag has. */
  GetAttributeCount(): number {
    return this.lookAhead(() => false);
  }

  /** The raw value of a named attribute of the current start tag, or null. The reader stays where it is. */
  GetAttribute(name: string): string | null {
    let value: string | null = null;
    this.lookAhead(() => {
      if (this.name !== name) return false;
      value = this.text;
      return true;
    });
    return value;
  }

  /** Walks the current tag's attributes from the first on, until one is the right one, and comes back. */
  private lookAhead(isFound: () => boolean): number {
    if (this.eventType !== EasySAXEvent.START_ELEMENT) return 0;
    const state = this.getState();
    this.index = this.parseName(this.tagAt);
    this.isInAttr = true;
    let count = 0;
    while (this.MoveToNextAttribute()) {
      count++;
      if (isFound()) break;
    }
    this.setState(state);
    return count;
  }

  private readText(decode: (raw: string) => string): string {
    const { depth } = this;
    let text = '';
    if (this.eventType !== EasySAXEvent.START_ELEMENT) return text;
    while (this.Read()) {
      const event = this.GetEventType();
      if (this.depth !== depth) continue;
      if (event === EasySAXEvent.END_ELEMENT) break;
      if (event === EasySAXEvent.CHARACTERS) text += decode(this.text.replaceAll('\r\n', '\n'));
      else if (event === EasySAXEvent.CDATA) text += decode(encodeXml(this.text));
    }
    return text;
  }

  /** The raw text between the current element's tags, up to its end tag. */
  GetText(): string {
    return this.readText((raw) => raw);
  }

  GetTextDecodeXml(): string {
    return this.readText(decodeXml);
  }

  /** The attributes that are left, decoded: name to value. */
  ReadAttributes(): Record<string, string> {
    const attributes: Record<string, string> = Object.create(null);
    while (this.MoveToNextAttribute()) attributes[this.name] = this.GetValueDecodeXml();
    return attributes;
  }

  /** Where the reader stands, so that something can be read twice. */
  getState(state: Partial<StaxState> = {}): StaxState {
    return Object.assign(state, {
      depth: this.depth,
      eventType: this.eventType,
      index: this.index,
      isInAttr: this.isInAttr,
      isTagEnd: this.isTagEnd,
      isTagStart: this.isTagStart,
      length: this.length,
      name: this.name,
      stop: this.stop,
      text: this.text,
      value: this.value,
      tagAt: this.tagAt,
      spans: [this.nameFrom, this.nameTo, this.valueFrom, this.valueTo] as const,
    });
  }

  setState(state: StaxState): void {
    this.depth = state.depth;
    this.eventType = state.eventType;
    this.index = state.index;
    this.isInAttr = state.isInAttr;
    this.isTagEnd = state.isTagEnd;
    this.isTagStart = state.isTagStart;
    this.length = state.length;
    this.stop = state.stop;
    this.tagAt = state.tagAt;
    [this.nameFrom, this.nameTo, this.valueFrom, this.valueTo] = state.spans;
  }

  GetContext(): Context | undefined {
    return this.context;
  }
}
