const special = /[&<>"]|[\ud800-\udbff](?![\udc00-\udfff])|(?<![\ud800-\udbff])[\udc00-\udfff]/;
const specials = new RegExp(special, 'g');
const entities: Readonly<Record<string, string | undefined>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
};

/** A text as it stands between tags and in attributes. Half of a character is no character. */
export const escapeXml = (text: string): string =>
  special.test(text) ? text.replace(specials, (letter) => entities[letter] ?? '\ufffd') : text;
