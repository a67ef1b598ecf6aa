import { signOfLife } from '#pravik/common/base/signOfLife.ts';
import { decodeLetters, decodeXml } from '#pravik/common/xml/entities.ts';

const less = 0x3c;
const greater = 0x3e;
const slash = 0x2f;
const equals = 0x3d;
const doubleQuote = 0x22;
const singleQuote = 0x27;

/** No other tag finds room in a value that is shorter. */
const longestPlain = 12;

/**
 * Reads tags where there are hundreds of thousands of them: names and values are places in the text, and nothing is made
 * that nobody asks for. It knows no namespaces: all names are taken to have the prefix that the caller gives.
 */
export class TagReader {
  readonly xml: string;
  /** Behind the last character that was read. */
  at = 0;
  /** Where the local name of the tag, or the name of the attribute, stands. */
  nameFrom = 0;
  nameTo = 0;
  valueFrom = 0;
  valueTo = 0;
  /** An attribute lacks a quote: what follows may have been taken for its value. */
  isMixedUp = false;
  private readonly prefix: number;

  constructor(xml: string, prefix = '') {
    this.xml = xml;
    this.prefix = prefix === '' ? 0 : prefix.length + 1;
  }

  /** Moves to the next start tag, or, if asked, to an end tag before it; false at the end. */
  nextTag(stopsAtEnd = false): boolean {
    signOfLife();
    const { xml } = this;
    for (let at = xml.indexOf('<', this.at); at >= 0; at = xml.indexOf('<', at)) {
      const code = xml.charCodeAt(at + 1);
      if (code === slash) {
        const close = xml.indexOf('>', at);
        if (close < 0) break;
        at = close + 1;
        if (stopsAtEnd) {
          this.at = at;
          return false;
        }
      } else if (code === 0x21 || code === 0x3f) {
        const close = xml.startsWith('<!--', at) ? '-->' : xml.startsWith('<![CDATA[', at) ? ']]>' : '>';
        const found = xml.indexOf(close, at);
        if (found < 0) break;
        at = found + close.length;
      } else {
        this.readName(at + 1 + this.prefix);
        return true;
      }
    }
    this.at = xml.length;
    return false;
  }

  private readName(from: number): void {
    const { xml } = this;
    let at = from;
    for (let code = xml.charCodeAt(at); code > 0x20 && code !== greater && code !== slash; )
      code = xml.charCodeAt(++at);
    this.nameFrom = from;
    this.nameTo = at;
    this.at = at;
  }

  /** Moves to the next attribute of the tag; false behind the last. */
  nextAttribute(): boolean {
    const { xml } = this;
    let { at } = this;
    let code = xml.charCodeAt(at);
    while (code <= 0x20) code = xml.charCodeAt(++at);
    this.nameFrom = at;
    while (code > 0x20 && code !== equals && code !== greater && code !== slash && code !== less) {
      code = xml.charCodeAt(++at);
    }
    this.nameTo = at;
    this.at = at;
    if (at === this.nameFrom) return false;
    while (code <= 0x20 || code === equals) code = xml.charCodeAt(++at);
    if (code !== doubleQuote && code !== singleQuote) {
      this.isMixedUp = true;
      this.at = at;
      return false;
    }
    const close = xml.indexOf(code === doubleQuote ? '"' : "'", at + 1);
    this.valueFrom = at + 1;
    this.valueTo = close < 0 ? xml.length : close;
    this.at = this.valueTo + 1;
    if (this.valueTo - at > longestPlain && xml.slice(at, this.valueTo).includes('<')) this.isMixedUp = true;
    return true;
  }

  /** Ends the tag behind its last attribute, and tells whether anything follows before its end tag. */
  openContent(): boolean {
    const close = this.xml.indexOf('>', this.at);
    if (close < 0) {
      this.at = this.xml.length;
      return false;
    }
    this.at = close + 1;
    return this.xml.charCodeAt(close - 1) !== slash;
  }

  get name(): string {
    return this.xml.slice(this.nameFrom, this.nameTo);
  }

  get value(): string {
    return decodeXml(this.xml.slice(this.valueFrom, this.valueTo));
  }

  /** A value that is a whole number without a sign; -1 for anything else. */
  get number(): number {
    const { xml, valueFrom, valueTo } = this;
    let result = 0;
    for (let at = valueFrom; at < valueTo; at++) {
      const digit = xml.charCodeAt(at) - 0x30;
      if (!(digit >= 0 && digit <= 9)) return -1;
      result = result * 10 + digit;
    }
    return valueTo > valueFrom && result <= 0xffffffff ? result : -1;
  }

  get flag(): boolean {
    // In small letters, as some scripts have a capital one.
    const code = this.xml.charCodeAt(this.valueFrom) | 0x20;
    // "1", "true" and "on", but not "off".
    return code === 0x31 || code === 0x74 || (code === 0x6f && this.xml.charCodeAt(this.valueFrom + 1) === 0x6e);
  }

  /** The letters between a start tag that was opened and whatever comes next; a marked section is part of them. */
  readLetters(): string {
    const { xml, at } = this;
    const next = xml.indexOf('<', at);
    const end = next < 0 ? xml.length : next;
    const letters = decodeLetters(xml.slice(at, end));
    this.at = end;
    if (!xml.startsWith('<![CDATA[', end)) return letters;
    const close = xml.indexOf(']]>', end);
    if (close < 0) {
      this.at = xml.length;
      return letters;
    }
    this.at = close + 3;
    return letters + xml.slice(end + 9, close) + this.readLetters();
  }
}
