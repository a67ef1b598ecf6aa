import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { signOfLife } from '#pravik/common/base/signOfLife.ts';

export const xmlDeclaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

/** An element of a part, with the usual prefixes in its names whatever the part itself calls its namespaces. */
export class XmlElement {
  readonly name: string;
  /** Names and values in turn. */
  readonly attributes: string[] = [];
  children: XmlElement[] = [];
  /** The letters of an element that holds no others. */
  text = '';
  /** Whether somebody has read the element. What nobody reads of a part is kept as it is. */
  isTaken = false;
  /** Whether no more was read of it than its value. */
  isValue = false;
  /** The attributes that were asked for: a bit for each. */
  private asked = 0;
  /** The alternate contents of which this is what programs show that know none of the others. */
  declare alternatives?: XmlElement | undefined;
  /** The alternate contents of which this drawing, or its place in a text, was chosen: the last of them is for others. */
  declare chosenOf?: XmlElement;
  /** What the part holds that this names, where somebody asks for it after the part was written. */
  declare named?: XmlElement;
  /** What is written in the element's place. */
  declare instead?: XmlElement;
  /** Elements that stood around what this formats, the outermost first. */
  declare around?: XmlElement[] | undefined;
  /** Its first children as they were written already, where there are too many for a tree, and their prefixes. */
  declare written?: { readonly parts: Uint8Array[]; readonly prefixes: Set<string> };

  constructor(name: string, attributes: Readonly<Record<string, string | number | undefined>> = {}) {
    signOfLife();
    this.name = name;
    for (const key in attributes) {
      const value = attributes[key];
      if (value !== undefined) this.attributes.push(key, String(value));
    }
  }

  get(name: string): string | undefined {
    const { attributes } = this;
    for (let i = 0; i < attributes.length; i += 2) {
      if (attributes[i] !== name) continue;
      this.asked |= 1 << (i >> 1);
      return attributes[i + 1];
    }
    return undefined;
  }

  /** Says that whoever asked for an attribute could not make anything of it. */
  leave(name: string): void {
    this.asked &= ~(1 << (this.attributes.indexOf(name) >> 1));
  }

  /** Says that what was left of the element is kept. */
  finish(): void {
    this.asked = -1;
    for (const child of this.children) {
      child.isTaken = true;
      child.isValue = false;
    }
  }

  /** Whether nobody asked for the attribute at a place. An element with more of them than bits was read as a whole. */
  isLeft(place: number): boolean {
    return this.attributes.length <= 64 && (this.asked & (1 << (place >> 1))) === 0;
  }

  set(name: string, value: string | number): void {
    const { attributes } = this;
    for (let i = 0; i < attributes.length; i += 2) {
      if (attributes[i] !== name) continue;
      attributes[i + 1] = String(value);
      return;
    }
    attributes.push(name, String(value));
  }

  remove(...names: readonly string[]): void {
    const { attributes } = this;
    for (let i = attributes.length - 2; i >= 0; i -= 2) if (names.includes(attributes[i]!)) attributes.splice(i, 2);
  }

  /** The first child of a name. */
  child(name: string): XmlElement | undefined {
    for (const child of this.children) {
      if (child.name !== name) continue;
      child.isTaken = true;
      return child;
    }
    return undefined;
  }

  /** The first element at the end of a path of children. */
  find(...path: readonly string[]): XmlElement | undefined {
    let found: XmlElement | undefined = this;
    for (const name of path) found = found?.child(name);
    return found;
  }

  /** The same for somebody who only looks: what is found does not count as read. */
  peek(...path: readonly string[]): XmlElement | undefined {
    let found: XmlElement | undefined = this;
    for (const name of path) found = found?.children.find((child) => child.name === name);
    return found;
  }

  all(name: string): XmlElement[] {
    const found = this.children.filter((child) => child.name === name);
    for (const child of found) child.isTaken = true;
    return found;
  }

  add(child: XmlElement): XmlElement {
    this.children.push(child);
    return child;
  }

  /** The child of a name, made where it is missing. */
  obtain(name: string): XmlElement {
    return this.child(name) ?? this.add(new XmlElement(name));
  }
}

/** An element with children, in one expression. A long list of them is given as it is: calls take only so many arguments. */
export function xml(
  name: string,
  attributes: Readonly<Record<string, string | number | undefined>> = {},
  ...content: readonly (XmlElement | readonly (XmlElement | undefined)[] | string | undefined)[]
): XmlElement {
  const element = new XmlElement(name, attributes);
  for (const part of content) {
    if (typeof part === 'string') element.text += part;
    else if (part instanceof XmlElement) element.children.push(part);
    else for (const child of part ?? []) if (child) element.children.push(child);
  }
  return element;
}

export const isSameElement = (one: XmlElement, other: XmlElement): boolean =>
  one.name === other.name &&
  one.text === other.text &&
  one.attributes.length === other.attributes.length &&
  one.attributes.every((word, at) => word === other.attributes[at]) &&
  one.children.length === other.children.length &&
  one.children.every((child, at) => isSameElement(child, other.children[at]!));

const mayNeedEscape = /[&<>"\t\n\r\ud800-\udfff\ufffe\uffff]|[^\u0020-\ufffd]/;

function writeEscaped(out: CMemory, text: string): void {
  if (!mayNeedEscape.test(text)) {
    out.WriteXmlString(text);
    return;
  }
  for (let i = 0; i < text.length; i++) {
    const code = text.codePointAt(i)!;
    if (code > 0xffff) i++;
    // A reader turns plain line breaks and tabs of attributes into blanks.
    if (code === 9 || code === 10 || code === 13) out.WriteXmlString(`&#${code};`);
    else out.WriteXmlCharCode(code);
  }
}

export function writeElement(out: CMemory, element: XmlElement): void {
  signOfLife();
  if (element.instead) {
    writeElement(out, element.instead);
    return;
  }
  const { name, attributes, children, text, written } = element;
  let start = `<${name}`;
  for (let i = 0; i < attributes.length; i += 2) {
    const value = attributes[i + 1]!;
    start += ` ${attributes[i]}="`;
    if (mayNeedEscape.test(value)) {
      out.WriteXmlString(start);
      writeEscaped(out, value);
      start = '"';
    } else start += `${value}"`;
  }
  if (children.length === 0 && text === '' && !written) {
    out.WriteXmlString(`${start}/>`);
    return;
  }
  out.WriteXmlString(`${start}>`);
  if (text) writeEscaped(out, text);
  if (written) {
    out.CheckSize(written.parts.reduce((sum, { length }) => sum + length, 0));
    for (const part of written.parts) out.WriteBuffer(part);
  }
  for (const child of children) writeElement(out, child);
  out.WriteXmlString(`</${name}>`);
}

const decoder = new TextDecoder();
/** Most texts are short, and thousands are made for a file: making room for each would take longer than writing it. */
const usualSize = 2 ** 16;
const usualRoom = new CMemory(true);

export function elementToText(element: XmlElement): string {
  if (usualRoom.len !== usualSize) usualRoom.Init(usualSize);
  usualRoom.pos = 0;
  writeElement(usualRoom, element);
  return decoder.decode(usualRoom.GetData());
}
