const fieldsBetween = (separator: string): RegExp =>
  new RegExp(`(?:"((?:[^"]|"")*)"|([^${separator}\\r\\n]*))(${separator}|\\r\\n|\\r|\\n|$)`, 'y');

/** Rows of texts with tabs or another sign between them. A text in quotes can have such signs and line breaks of its own. */
export function parseTable(text: string, separator = '\t'): string[][] {
  const rows: string[][] = [[]];
  const fields = fieldsBetween(separator);
  while (fields.lastIndex < text.length) {
    const [, quoted, plain = '', end] = fields.exec(text)!;
    rows[rows.length - 1]!.push(quoted === undefined ? plain : quoted.replaceAll('""', '"'));
    if (end === separator && fields.lastIndex === text.length) rows[rows.length - 1]!.push('');
    else if (end !== separator) rows.push([]);
  }
  if (rows[rows.length - 1]!.length === 0) rows.pop();
  return rows;
}

export const inQuotes = (text: string): string => `"${text.replaceAll('"', '""')}"`;
/** A text as it stands in a copied table. Its own quotes stay single: people paste it where nobody reads it as a table. */
export const asField = (text: string): string => (/[\t\r\n]/.test(text) ? inQuotes(text) : text);
