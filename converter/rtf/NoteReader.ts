import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { State } from './state.ts';
import type { TextFlow } from './TextFlow.ts';

/** The reader of the groups that notes stand in. */
interface Groups {
  readonly state: State;
  readonly flow: TextFlow;
  endText(): void;
  addElement(element: XmlElement): void;
  takeText(end: (blocks: XmlElement[]) => void, links: PartLinks): void;
  lookOf(text: State['text']): XmlElement | undefined;
}

/** Reads footnotes and endnotes. */
export class NoteReader {
  /** A note is being read. */
  isOpen = false;
  private readonly notes: Record<'footnote' | 'endnote', XmlElement[]> = { footnote: [], endnote: [] };
  /** A number of a note was asked for. */
  private isNumbered = false;
  private isEndnote = false;
  /** What somebody has written between the text and its notes. */
  private readonly separators = new Map<string, XmlElement[]>();

  constructor(
    private readonly groups: Groups,
    private readonly target: TargetPackage,
    private readonly links: PartLinks,
  ) {}

  /** What notes link to belongs to the part in which they stand. */
  private linksOf(kind: 'footnote' | 'endnote'): PartLinks {
    return this.target.linksOf(Types[`${kind}s`].filename);
  }

  private start(): void {
    const { groups } = this;
    const before = this.isNumbered;
    this.isNumbered = false;
    const look = groups.lookOf({ ...groups.state.text, super: 1 });
    const { flow } = groups;
    groups.endText();
    this.isOpen = true;
    groups.takeText((blocks) => {
      const kind = this.isEndnote ? 'endnote' : 'footnote';
      this.isOpen = false;
      this.isEndnote = false;
      const notes = this.notes[kind];
      notes.push(xml(`w:${kind}`, { 'w:id': notes.length + 1 }, blocks));
      const reference = xml(`w:${kind}Reference`, { 'w:id': notes.length });
      const last = flow.runs.at(-1);
      // A note without a number shows the letters before it.
      const isMarked = last?.child('w:t') && last.find('w:rPr', 'w:vertAlign') && !before && !this.isNumbered;
      this.isNumbered = false;
      if (last && isMarked) {
        reference.set('w:customMarkFollows', 1);
        last.children.splice(1, 0, reference);
      } else flow.runs.push(xml('w:r', {}, look, reference));
    }, this.linksOf('footnote'));
  }

  onWord(name: string): boolean {
    if (name === 'footnote') this.start();
    else if (name === 'ftnalt') {
      this.isEndnote = true;
      this.groups.flow.links = this.linksOf('endnote');
    } else if (/^a?ftnsepc?$/.test(name)) {
      const links = this.linksOf(name.startsWith('a') ? 'endnote' : 'footnote');
      this.groups.takeText((blocks) => void this.separators.set(name, blocks), links);
    } else return false;
    return true;
  }

  /** The number of a note. In the text, the note brings it along. */
  addNumber(): void {
    if (this.isOpen) this.groups.addElement(xml(this.isEndnote ? 'w:endnoteRef' : 'w:footnoteRef'));
    this.isNumbered = true;
  }

  write(): void {
    for (const kind of ['footnote', 'endnote'] as const) {
      if (!this.notes[kind].length) continue;
      const parting = ['separator', 'continuationSeparator'].map((name, index) => {
        const own = this.separators.get(`${kind === 'endnote' ? 'a' : ''}ftnsep${index === 1 ? 'c' : ''}`);
        const usual = xml('w:p', {}, xml('w:r', {}, xml(`w:${name}`)));
        return xml(`w:${kind}`, { 'w:type': name, 'w:id': index - 1 }, own ?? usual);
      });
      this.links.add(Types[`${kind}s`], () => xml(`w:${kind}s`, {}, parting, this.notes[kind]));
    }
  }
}
