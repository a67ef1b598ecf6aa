import { CMemory } from '#pravik/common/base/memory/CMemory.ts';

export const xmlDeclaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

/** An element of a part, with the usual prefixes in its names whatever the part itself calls its namespaces. */
export class XmlElement {
  readonly name: string;
  /** Names and values in turn. */
  readonly attributes: string[] = [];
  children: XmlElement[] = [];
  /** The letters of an element that holds no others. */
  text = '';

  constructor(name: string, attributes: Readonly<Record<string, string | number | undefined>> = {}) {
    this.name = name;
    for (const key in attributes) {
      const value = attributes[key];
      if (value !== undefined) this.attributes.push(key, String(value));
    }
  }

  get(name: string): string | undefined {
    const { attributes } = this;
    for (let i = 0; i < attributes.length; i += 2) if (attributes[i] === name) return attributes[i + 1];
    return undefined;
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

  /** The first child of a name. */
  child(name: string): XmlElement | undefined {
    for (const child of this.children) if (child.name === name) return child;
    return undefined;
  }

  /** The first element at the end of a path of children. */
  find(...path: readonly string[]): XmlElement | undefined {
    let found: XmlElement | undefined = this;
    for (const name of path) found = found?.child(name);
    return found;
  }

  all(name: string): XmlElement[] {
    return this.children.filter((child) => child.name === name);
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

/** An element with children, in one expression. */
export function xml(
  name: string,
  attributes: Readonly<Record<string, string | number | undefined>> = {},
  ...content: readonly (XmlElement | string | undefined)[]
): XmlElement {
  const element = new XmlElement(name, attributes);
  for (const part of content) {
    if (typeof part === 'string') element.text += part;
    else if (part) element.children.push(part);
  }
  return element;
}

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
  const { name, attributes, children, text } = element;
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
  if (children.length === 0 && text === '') {
    out.WriteXmlString(`${start}/>`);
    return;
  }
  out.WriteXmlString(`${start}>`);
  if (text) writeEscaped(out, text);
  for (const child of children) writeElement(out, child);
  out.WriteXmlString(`</${name}>`);
}

export function elementToText(element: XmlElement): string {
  const out = new CMemory();
  writeElement(out, element);
  return new TextDecoder().decode(out.GetData());
}
