import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** Gives the marks that stand in the text where bookmarks begin and end. Damaged files end some twice, or never. */
export class Bookmarks {
  private count = 0;
  private readonly open = new Map<string, number>();

  /** @param columns those of a table that are meant alone */
  start(name: string, columns: Readonly<Record<string, number>>): XmlElement[] {
    const before = this.end(name);
    const id = ++this.count;
    this.open.set(name, id);
    return [...before, xml('w:bookmarkStart', { 'w:id': id, ...columns, 'w:name': name })];
  }

  end(name: string): XmlElement[] {
    const id = this.open.get(name);
    this.open.delete(name);
    return id === undefined ? [] : [xml('w:bookmarkEnd', { 'w:id': id })];
  }

  endAll(): XmlElement[] {
    return [...this.open.keys()].flatMap((name) => this.end(name));
  }
}
