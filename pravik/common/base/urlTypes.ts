/** Where a hyperlink leads: to the web, to a mail program, or nowhere that opens without a question. */
export const c_oKweUrlType = { Invalid: 0, Http: 1, Email: 2 } as const;

const mailAddress = /^(?:mailto:)?[^\s@:/]+@[^\s@/]+\.[^\s@/]{2,}$/i;
const webAddress = /^(?:(?:https?|ftps?):\/\/[^\s/?#]+|www\.[^\s/?#]+\.[^\s/?#]{2,})/i;

export function getUrlType(url: string): number {
  const text = url.trim();
  if (mailAddress.test(text)) return c_oKweUrlType.Email;
  return webAddress.test(text) ? c_oKweUrlType.Http : c_oKweUrlType.Invalid;
}

/** The address of a typed text, with what people leave out. */
export function prepareUrl(url: string, type: number): string {
  const text = url.trim();
  if (type === c_oKweUrlType.Email) return /^mailto:/i.test(text) ? text : `mailto:${text}`;
  return type === c_oKweUrlType.Http && /^www\./i.test(text) ? `http://${text}` : text;
}

/** The address in a word of a text, without the signs around it. A bracket that opens in an address closes there, too. */
export function addressInWord(word: string): string {
  let address = word.replace(/^[\p{Ps}\p{Pi}"'„‚]+/u, '');
  const isOfAddress = (): boolean => address.endsWith(')') && address.split('(').length >= address.split(')').length;
  while (/[\p{Pe}\p{Pf}.,;:!?"'”’]$/u.test(address) && !isOfAddress()) address = address.slice(0, -1);
  return address;
}

const codeProtocols: readonly string[] = ['javascript:', 'vbscript:', 'data:', 'blob:'];
/** Short addresses lead to somewhere in the web. */
const anyPage = 'https://localhost';

/** Addresses that are a script would run as a part of this page. Nor is anything opened that is no address at all. */
export function runsCode(url: string): boolean {
  try {
    return codeProtocols.includes(new URL(url, anyPage).protocol);
  } catch {
    return true;
  }
}
