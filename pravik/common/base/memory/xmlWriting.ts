import { methodsOf } from '../methods.ts';
import type { CMemory } from './CMemory.ts';

/** A record that can write itself as an XML element. */
export interface XmlWritable {
  toXml(writer: CMemory, name: string, namespace?: string, childNamespace?: string, index?: number): void;
}

const isHexDigit = (unit: number): boolean =>
  (unit >= 0x30 && unit <= 0x39) || (unit >= 0x41 && unit <= 0x46) || (unit >= 0x61 && unit <= 0x66);

/** Whether XML may hold the code at all, escaped or not. */
const isXmlChar = (code: number): boolean =>
  code >= 0x20
    ? (code < 0xd800 || code > 0xdfff) && code !== 0xfffe && code !== 0xffff
    : code === 9 || code === 10 || code === 13;

/** The code point at a position: a real surrogate pair is joined, a lone surrogate stays as it is. */
const codeAt = (text: string, position: number): number => text.codePointAt(position)!;

const entities: Record<number, string | undefined> = {
  38: '&amp;',
  39: '&apos;',
  60: '&lt;',
  62: '&gt;',
  34: '&quot;',
};

type QuoteWriter = (this: CMemory, code: number) => void;

function writeQuoted(writer: CMemory, text: string, writeChar: QuoteWriter): void {
  for (let i = 0; i < text.length; i++) {
    const code = codeAt(text, i);
    if (code > 0xffff) i++;
    // A text that looks like an escape gets its first character escaped, or it would be read as one.
    if (code === 0x5f && writer._isOoxmlEscapePattern(text, i + 1, text.length)) writer.WriteXmlEscapeOoxmlChar(code);
    else writeChar.call(writer, code);
  }
}

export const xmlWriting = methodsOf<CMemory>()({
  /** Text as it stands, in UTF-8. */
  WriteXmlString(text: string): void {
    this.WriteUtf8String(text);
  },

  /** One character of element text. A character that XML cannot hold becomes the replacement character, or nothing. */
  WriteXmlCharCode(code: number): void {
    const entity = entities[code];
    if (entity) this.WriteXmlString(entity);
    else if (isXmlChar(code)) this.WriteUtf8Char(code);
    else if (code >= 0xd800) this.WriteUtf8Char(0xfffd);
  },

  WriteXmlCharCodeInSingleQuote(code: number): void {
    if (code === 0x22) this.WriteUtf8Char(code);
    else if (isXmlChar(code) && code >= 0x20) this.WriteXmlCharCode(code);
    else this.WriteXmlEscapeOoxmlChar(code);
  },

  WriteXmlCharCodeInDoubleQuote(code: number): void {
    if (code === 0x27) this.WriteUtf8Char(code);
    else if (isXmlChar(code) && code >= 0x20) this.WriteXmlCharCode(code);
    else this.WriteXmlEscapeOoxmlChar(code);
  },

  WriteXmlStringEncodeInSingleQuote(text: string): void {
    writeQuoted(this, text, this.WriteXmlCharCodeInSingleQuote);
  },

  WriteXmlStringEncodeInDoubleQuote(text: string): void {
    writeQuoted(this, text, this.WriteXmlCharCodeInDoubleQuote);
  },

  /** The escape of OOXML strings: _x000D_. Four digits hold no code beyond the basic plane: that one is written plainly. */
  WriteXmlEscapeOoxmlChar(code: number): void {
    if (code > 0xffff) this.WriteUtf8Char(code);
    else this.WriteXmlString(`_x${code.toString(16).toUpperCase().padStart(4, '0')}_`);
  },

  /** Whether the characters from `position` on, those behind a low line, complete an escape. */
  _isOoxmlEscapePattern(text: string, position: number, end: number): boolean {
    if (position + 6 > end || text.charCodeAt(position) !== 0x78 || text.charCodeAt(position + 5) !== 0x5f)
      return false;
    for (let i = 1; i <= 4; i++) if (!isHexDigit(text.charCodeAt(position + i))) return false;
    return true;
  },

  /** Escaped element text. */
  WriteXmlStringEncode(text: string): void {
    let plainFrom = 0;
    for (let i = 0; i < text.length; i++) {
      const unit = text.charCodeAt(i);
      if (
        unit >= 0x20 &&
        unit < 0xd800 &&
        unit !== 0x26 &&
        unit !== 0x27 &&
        unit !== 0x22 &&
        unit !== 0x3c &&
        unit !== 0x3e
      )
        continue;
      if (i > plainFrom) this.WriteUtf8String(text.slice(plainFrom, i));
      const code = codeAt(text, i);
      if (code > 0xffff) i++;
      this.WriteXmlCharCode(code);
      plainFrom = i + 1;
    }
    if (plainFrom < text.length) this.WriteUtf8String(plainFrom === 0 ? text : text.slice(plainFrom));
  },

  WriteXmlNodeStart(name: string): void {
    this.WriteXmlString(`<${name}`);
  },

  /** Ends the start tag; with `isEmpty` the element ends with it. */
  WriteXmlAttributesEnd(isEmpty?: boolean): void {
    this.WriteXmlString(isEmpty ? '/>' : '>');
  },

  WriteXmlNodeEnd(name: string): void {
    this.WriteXmlString(`</${name}>`);
  },

  WriteXmlAttributeString(name: string, value: string): void {
    this.WriteXmlString(` ${name}="${value}"`);
  },

  WriteXmlAttributeStringEncode(name: string, value: string): void {
    this.WriteXmlString(` ${name}="`);
    this.WriteXmlStringEncodeInDoubleQuote(value);
    this.WriteByte(0x22);
  },

  WriteXmlAttributeNumber(name: string, value: number): void {
    this.WriteXmlAttributeString(name, String(value));
  },

  WriteXmlAttributeBool(name: string, value: boolean): void {
    this.WriteXmlAttributeString(name, value ? '1' : '0');
  },

  WriteXmlNullableAttributeString(name: string, value: string | null | undefined): void {
    if (value !== null && value !== undefined) this.WriteXmlAttributeString(name, value);
  },

  WriteXmlNullableAttributeStringEncode(name: string, value: string | null | undefined): void {
    if (value !== null && value !== undefined) this.WriteXmlAttributeStringEncode(name, value);
  },

  WriteXmlNullableAttributeNumber(name: string, value: number | null | undefined): void {
    if (value !== null && value !== undefined) this.WriteXmlAttributeNumber(name, value);
  },

  /** A list of records as elements, within a parent element when one is named. An empty list writes nothing at all. */
  WriteXmlArray(
    list: readonly XmlWritable[] | null | undefined,
    name: string,
    parentName?: string,
    needCount?: boolean,
    namespace = '',
    childNamespace = '',
  ): void {
    if (!list || list.length === 0) return;
    const parent = parentName && namespace + parentName;
    if (parent) {
      this.WriteXmlNodeStart(parent);
      if (needCount) this.WriteXmlNullableAttributeNumber('count', list.length);
      this.WriteXmlAttributesEnd();
    }
    list.forEach((item, index) => {
      item.toXml(this, name, childNamespace, childNamespace, index);
    });
    if (parent) this.WriteXmlNodeEnd(parent);
  },
});
