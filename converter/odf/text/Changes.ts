import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';

interface Change {
  kind: string;
  author: string;
  date: string | undefined;
  /** The paragraphs that were deleted. */
  content: readonly OdfElement[];
}

/** The paragraphs of blocks, those in lists and in cells included. */
const paragraphsIn = (blocks: readonly OdfElement[]): OdfElement[] =>
  blocks.flatMap((block) =>
    block.name === 'text:p' || block.name === 'text:h' || !block.children.length ? block : paragraphsIn(block.children),
  );

/** The edits that are still to be reviewed. */
export class Changes {
  private readonly changes = new Map<string, Change>();
  private readonly open = new Set<string>();
  private count = 0;

  /** What people change from now on is to be reviewed, too. */
  areTracked = false;

  read(list: OdfElement): void {
    this.areTracked = list.get('text:track-changes') !== 'false';
    for (const region of list.all('text:changed-region')) {
      const [edit] = region.children;
      const info = edit?.child('office:change-info');
      if (!edit) continue;
      this.changes.set(region.get('xml:id') ?? region.get('text:id') ?? '', {
        kind: edit.name,
        author: info?.child('dc:creator')?.text ?? '',
        date: info?.child('dc:date')?.text.slice(0, 19),
        content: paragraphsIn(edit.children.filter((child) => child !== info)),
      });
    }
  }

  begin(id: string | undefined): void {
    if (id !== undefined) this.open.add(id);
  }

  end(id: string | undefined): void {
    if (id !== undefined) this.open.delete(id);
  }

  /** Comments are no part of the text that they stand in: who has added that text has not written them. */
  apartFrom<T>(write: () => T): T {
    const open = [...this.open];
    this.open.clear();
    const written = write();
    for (const id of open) this.open.add(id);
    return written;
  }

  deleted(id: string | undefined): Change | undefined {
    const change = this.changes.get(id ?? '');
    return change?.kind === 'text:deletion' ? change : undefined;
  }

  /** The insertion that text belongs to which is being written. */
  get inserted(): Change | undefined {
    for (const id of this.open) {
      const change = this.changes.get(id);
      if (change?.kind === 'text:insertion') return change;
    }
    return undefined;
  }

  element(name: 'w:ins' | 'w:del', { author, date }: Change, ...content: XmlElement[]): XmlElement {
    return xml(name, { 'w:id': ++this.count, 'w:author': author, 'w:date': date ? `${date}Z` : undefined }, content);
  }
}
