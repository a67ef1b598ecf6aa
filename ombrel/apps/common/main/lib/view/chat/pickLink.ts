import { html, type Markup } from '../../core/markup.ts';

/** An address, without the sign that ends its sentence. */
const addresses = /\b(?:https?:\/\/|www\.)[^\s<>"]*[^\s<>".,;:!?)\]}']|\b[\w.+-]+@[\w-]+(?:\.[\w-]+)+/gi;

function targetOf(address: string): string {
  if (/^https?:/i.test(address)) return address;
  return address.includes('@') && !address.includes('/') ? `mailto:${address}` : `https://${address}`;
}

/** A text as people see it: addresses lead there, and all else is text. */
export function pickLink(text: string): Markup {
  const pieces: (string | Markup)[] = [];
  let end = 0;
  for (const { 0: address, index } of text.matchAll(addresses)) {
    const link = html`<a href="${targetOf(address)}" target="_blank" rel="noopener noreferrer">${address}</a>`;
    pieces.push(text.slice(end, index), link);
    end = index + address.length;
  }
  return html`${[...pieces, text.slice(end)]}`;
}
