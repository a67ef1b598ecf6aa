import { named } from '#pravik/common/base/named.ts';
import type { OdfElement } from '../base/OdfElement.ts';

const longestName = 40;

export const plainName = (name: string): string =>
  name
    .replace(/[^\p{L}\p{M}\p{N}_]/gu, '_')
    .replace(/^(?=[\p{M}\p{N}]|$)/u, '_')
    .slice(0, longestName);

/** Programs that add sources to texts keep what they know of a place in its name: elsewhere, such data stand in a field. */
export const addedData = (name: string | undefined): string | undefined =>
  name && name.length > longestName && /\{.*\}/s.test(name) ? `ADDIN ${name.trim()}` : undefined;

/** What a link names: a bookmark, or a heading by its text, a caption by its number, a table, a frame or a section. */
function keyOf(address: string): string {
  const [, name = '', kind] = /^#(.*?)(?:\|(\w+))?$/s.exec(address) ?? [];
  if (kind === 'outline') return `heading ${name.replace(/^(?:\d+\.)*/, '')}`;
  if (kind === 'sequence') return `number ref${name.replace(/!(\d+)$/, '$1')}`;
  return kind ? `${kind} ${name}` : name;
}

const captionParts = named({ value: 'number', page: 'number', 'category-and-value': 'label', text: 'caption' });

/** What a reference to a caption shows: its number, that with the label before it, or all of it. */
export const captionPart = (reference: OdfElement): string | undefined =>
  captionParts[reference.get('text:reference-format') ?? 'text'];

/** What texts refer to: other programs know bookmarks alone, whose names are of letters, digits and lines. */
export class References {
  private readonly names = new Map<string, string>();
  private readonly taken = new Set<string>();
  private found: ReadonlySet<string> | undefined;
  private linked: ReadonlySet<string> | undefined;
  private ends: ReadonlySet<string | undefined> | undefined;

  constructor(private readonly content: OdfElement) {}

  /** The name of a bookmark there. */
  bookmark(name: string): string {
    const known = this.names.get(name);
    if (known !== undefined) return known;
    const plain = plainName(name);
    let own = plain;
    for (let count = 2; this.taken.has(own.toLowerCase()); count++) own = `${plain.slice(0, longestName - 5)}_${count}`;
    this.taken.add(own.toLowerCase());
    this.names.set(name, own);
    return own;
  }

  /** Whether a reference needs a bookmark that nothing else brings along. */
  isUsed(name: string): boolean {
    this.found ??= new Set([
      ...Array.from(this.content.descendants('text:note-ref'), (node) => `note ${node.get('text:ref-name')}`),
      ...Array.from(
        this.content.descendants('text:sequence-ref'),
        (node) => `${captionPart(node)} ${node.get('text:ref-name')}`,
      ),
    ]);
    return this.found.has(name) || this.hasLinkTo(name);
  }

  /** Whether a comment is on the text up to a mark; others are on a place alone, and may have a name, too. */
  hasEnd(comment: string | undefined): boolean {
    this.ends ??= new Set(
      Array.from(this.content.descendants('office:annotation-end'), (end) => end.get('office:name')),
    );
    return comment !== undefined && this.ends.has(comment);
  }

  /** Whether links lead to what has this key. */
  hasLinkTo(key: string): boolean {
    this.linked ??= new Set(
      Array.from(this.content.descendants('text:a'), (link) => keyOf(link.get('xlink:href') ?? '')),
    );
    return this.linked.has(key);
  }

  /** Where a link within the document leads. */
  anchor(address: string): string {
    return this.bookmark(keyOf(address));
  }
}
