/** Headings and entries of contents have a style for each level, which programs know by its name; none for other styles. */
export function nameOfLevel(name: string): string | undefined {
  const [, kind, level] = /^(heading|contents|toc) ([1-9])$/i.exec(name) ?? [];
  return kind && `${kind.toLowerCase() === 'heading' ? 'heading' : 'toc'} ${level}`;
}
