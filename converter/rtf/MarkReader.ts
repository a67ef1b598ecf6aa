import type { TargetLinks } from '../binary/state.ts';
import { fieldRuns } from '../docx/newFields.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Bookmarks } from './Bookmarks.ts';
import type { Review } from './Review.ts';
import { type State, startState } from './state.ts';
import type { TextFlow } from './TextFlow.ts';

/** The reader of the groups in which marks are described. */
interface Groups {
  readonly state: State;
  readonly flow: TextFlow;
  startDestination(name: string, end: () => void): void;
  saysBehind(): (kind: 'text' | 'paragraph', word: string, value: number) => void;
  takeAside(take: (letters: string) => void): void;
  takeText(end: (blocks: XmlElement[]) => void, links?: TargetLinks): void;
}

/** What a comment says of itself behind its mark. */
interface AboutComment {
  name: string;
  time: string;
  /** How far before it the comment stands that it answers, as a negative number. */
  parent: string;
}
const abouts: Readonly<Record<string, keyof AboutComment>> = { atnref: 'name', atndate: 'time', atnparent: 'parent' };

/** What an entry of an index or of a table of contents says besides its text, as its field says it. */
const entrySwitches: Readonly<Record<string, (value: number) => string>> = {
  tcl: (level) => `\\l ${level}`,
  tcf: (table) => `\\f ${String.fromCharCode(table)}`,
  bxe: () => '\\b',
  ixe: () => '\\i',
};
const quoted = (letters: string): string => `"${letters.replace(/["\\]/g, ' ').trim()}"`;

/** Reads what stands at places of the text besides its letters: comments, edits, bookmarks and entries of indexes. */
export class MarkReader {
  readonly bookmarks = new Bookmarks();
  /** Of the comments that are being read, each within the one before. */
  private readonly open: AboutComment[] = [];
  private switches: string[] = [];
  private columns: Record<string, number> = {};

  constructor(
    private readonly groups: Groups,
    private readonly review: Review,
    private readonly linksOfComments: TargetLinks,
  ) {}

  private startComment(): void {
    const { groups, review } = this;
    const { flow } = groups;
    const about = { name: '', time: '', parent: '' };
    this.open.push(about);
    groups.takeText((blocks) => {
      this.open.pop();
      flow.runs.push(review.addComment(about, blocks));
    }, this.linksOfComments);
  }

  /** Reads how something looked before somebody changed it. */
  private readFormer(kind: 'text' | 'paragraph'): void {
    const { groups, review } = this;
    const say = groups.saysBehind();
    groups.startDestination('former', () => say(kind, 'former', review.addFormer(groups.state)));
    Object.assign(groups.state, startState(), { destination: 'former' });
  }

  onWord(name: string, value: number): boolean {
    const { groups, review } = this;
    const mark = (make: (letters: string) => readonly XmlElement[]): void =>
      groups.takeAside((letters) => void groups.flow.runs.push(...make(letters)));
    const about = abouts[name];
    const own = groups.state.destination === 'aside' ? entrySwitches[name] : undefined;
    if (name === 'annotation') this.startComment();
    else if (name === 'atnauthor' || name === 'atnid')
      groups.takeAside((letters) => {
        review[name === 'atnid' ? 'initials' : 'author'] = letters;
      });
    else if (about)
      groups.takeAside((letters) => {
        const comment = this.open.at(-1);
        if (comment) comment[about] = letters.trim();
      });
    else if (name === 'atrfstart' || name === 'atrfend')
      mark((letters) => [
        xml(`w:commentRange${name === 'atrfend' ? 'End' : 'Start'}`, { 'w:id': review.idOf(letters.trim()) }),
      ]);
    else if (name === 'revtbl')
      groups.takeAside((letters) => {
        review.authors = letters.split(';').map((author) => author.trim());
      });
    else if (name === 'oldcprops') this.readFormer('text');
    else if (name === 'oldpprops') this.readFormer('paragraph');
    else if (name === 'bkmkstart') {
      this.columns = {};
      mark((letters) => this.bookmarks.start(letters, this.columns));
    } else if (name === 'bkmkcolf' || name === 'bkmkcoll')
      this.columns[name === 'bkmkcolf' ? 'w:colFirst' : 'w:colLast'] = value;
    else if (name === 'bkmkend') mark((letters) => this.bookmarks.end(letters));
    else if (name === 'xe' || name === 'tc') {
      this.switches = [];
      mark((letters) =>
        letters.trim() ? fieldRuns([name.toUpperCase(), quoted(letters), ...this.switches].join(' ')) : [],
      );
    } else if (own) this.switches.push(own(value));
    else if (name === 'txe') groups.takeAside((letters) => void this.switches.push(`\\t ${quoted(letters)}`));
    else return false;
    return true;
  }
}
