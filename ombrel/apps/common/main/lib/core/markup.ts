const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/** A text with the special characters of markup escaped. */
export const htmlEncode = (text: string): string => text.replace(/[&<>"']/g, (character) => escapes[character]!);

/** Text that is markup already. */
export class Markup {
  constructor(readonly text: string) {}

  toString(): string {
    return this.text;
  }
}

function piece(value: unknown): string {
  if (value === undefined || value === null || value === false) return '';
  if (value instanceof Markup) return value.text;
  if (Array.isArray(value)) return value.map(piece).join('');
  return htmlEncode(String(value));
}

/**
 * A template: html`<li class="${name}">${text}</li>`. Values are escaped, unless they are markup themselves; lists are
 * joined, and what is missing or false leaves nothing.
 */
export function html(strings: TemplateStringsArray, ...values: unknown[]): Markup {
  return new Markup(strings.reduce((text, string, index) => text + piece(values[index - 1]) + string));
}

/** Marks a text as markup. Only for texts of the system's own making. */
export const raw = (text: string): Markup => new Markup(text);

/** The first element of some markup, not yet in the page. */
export function element<T extends HTMLElement = HTMLElement>(markup: Markup): T {
  const template = document.createElement('template');
  template.innerHTML = markup.text.trim();
  return template.content.firstElementChild as T;
}
