const escapes: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

export const escapeHtml = (text: string): string => text.replace(/[&<>"]/g, (letter) => escapes[letter]!);

/** Elements that have no end. */
const lone = new Set(['br', 'img', 'meta', 'hr']);

/** An element of copied HTML. */
export class CopyElement {
  readonly sName: string;
  readonly oAttributes: Record<string, string>;
  readonly aChildren: (CopyElement | string)[] = [];

  constructor(name: string, attributes: Readonly<Record<string, string | undefined>> = {}) {
    this.sName = name;
    this.oAttributes = {};
    for (const [key, value] of Object.entries(attributes)) if (value) this.oAttributes[key] = value;
  }

  /** Adds an element, or text; answers the element. */
  addChild<Child extends CopyElement | string>(child: Child): Child {
    this.aChildren.push(child);
    return child;
  }

  getInnerHtml(): string {
    return this.aChildren
      .map((child) => (typeof child === 'string' ? escapeHtml(child) : child.getOuterHtml()))
      .join('');
  }

  getOuterHtml(): string {
    const attributes = Object.entries(this.oAttributes).map(([name, value]) => ` ${name}="${escapeHtml(value)}"`);
    const start = `<${this.sName}${attributes.join('')}>`;
    return lone.has(this.sName) ? start : `${start}${this.getInnerHtml()}</${this.sName}>`;
  }
}

/** Markup that has a meaning for office programs alone, and is none for all others. */
export class CopyMark extends CopyElement {
  constructor(private readonly markup: string) {
    super('');
  }
  override getOuterHtml(): string {
    return this.markup;
  }
}
