const quoted = /^"(.*)"$/s;

/** Reads a table that somebody has pasted: columns are parted by tabs, semicolons or commas, whatever its first row has. */
export function readRows(text: string): string[][] {
  const lines = text.split(/\r?\n/).filter((line) => line.trim());
  const separator = ['\t', ';', ','].find((sign) => lines[0]?.includes(sign)) ?? '\t';
  return lines.map((line) =>
    line.split(separator).map((cell) => cell.trim().replace(quoted, '$1').replaceAll('""', '"')),
  );
}

export const writeRows = (rows: readonly (readonly string[])[]): string =>
  rows.map((row) => row.map((cell) => cell.replace(/\s+/g, ' ')).join('\t')).join('\n');
