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
    const parts: string[] = [];
    this.writeChildren(parts);
    return parts.join('');
  }

  getOuterHtml(): string {
    const parts: string[] = [];
    this.write(parts);
    return parts.join('');
  }

  private writeChildren(parts: string[]): void {
    for (const child of this.aChildren) {
      if (typeof child === 'string') parts.push(escapeHtml(child));
      else child.write(parts);
    }
  }

  /** Photos are long texts: each is put into the whole at once. */
  protected write(parts: string[]): void {
    parts.push(`<${this.sName}`);
    for (const [name, value] of Object.entries(this.oAttributes)) parts.push(` ${name}="`, escapeHtml(value), '"');
    parts.push('>');
    if (lone.has(this.sName)) return;
    this.writeChildren(parts);
    parts.push(`</${this.sName}>`);
  }
}

/** Markup that has a meaning for office programs alone, and is none for all others. */
export class CopyMark extends CopyElement {
  constructor(private readonly markup: string) {
    super('');
  }
  protected override write(parts: string[]): void {
    parts.push(this.markup);
  }
}
