/*
 * Holds what the flows of one text document share while they are converted: counters, numbering,
 * changes, references, and the notes and comments gathered so far. The constructor reads the
 * document's settings once into habits. Stories then hand in notes and comments, whose bodies are
 * converted through the same story with the links of their own part, and get back numbers to refer
 * to. When the text is done, finish writes styles, settings and whichever gathered lists are not
 * empty as parts related to the main one.
 */
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { inlinePicture } from '../../docx/newPicture.ts';
import { LinkedTexts } from '../../drawingml/LinkedTexts.ts';
import { isOfOpenFormats } from '../../package/isOfOpenFormats.ts';
import type { TargetPackage } from '../../package/TargetPackage.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { initialsIn, ownMark, timeIn } from '../base/annotations.ts';
import { twips } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';
import { Changes } from './Changes.ts';
import { Numbering } from './Numbering.ts';
import { defaultStyle } from './namedStyles.ts';
import type { Habits } from './paragraphProperties.ts';
import { References } from './References.ts';
import type { Story } from './Story.ts';
import { Values } from './Values.ts';

export const mainPart = Types.mainDocument.filename;
export type NoteKind = 'footnote' | 'endnote';

/** The elements and letters that copies of rows and cells may have: a few bytes can ask for any number of them. */
const mostCopied = 100_000;
/**
 * Counted for an element on top of its text, so that empty elements use up the allowance too.
 */
const lettersOfElement = 10;
/** The side of a picture before a paragraph, in twips. */
const usualBullet = 180;

/**
 * Adds up the whole tree: a cell with one paragraph "abc" weighs 10 + (10 + 3) = 23.
 */
const weigh = (node: OdfElement): number =>
  node.content.reduce((sum, part) => sum + (typeof part === 'string' ? part.length : weigh(part)), lettersOfElement);

/** Other parts know a comment by its last paragraph. */
const commentKey = (id: number): string => (id + 1).toString(16).toUpperCase().padStart(8, '0');

/** What all flows of a document share. */
export class TextDocument {
  readonly pack: OdfPackage;
  readonly file: TargetPackage;
  /**
   * This initializer runs before the constructor's body has set pack and file, so the bullet
   * drawer is passed as a function that reads them only when called.
   */
  readonly numbering = new Numbering((level) => this.drawBullet(level));
  readonly changes = new Changes();
  readonly references: References;
  readonly values: Values;
  readonly habits: Habits;
  readonly linkedTexts = new LinkedTexts();
  private readonly notes = { footnote: [] as XmlElement[], endnote: [] as XmlElement[] };
  private readonly comments: XmlElement[] = [];
  /** What is settled, and what answers another comment. */
  private readonly commentStates: XmlElement[] = [];
  /**
   * From a comment's office:name to its id, so that later comments can name it as their parent.
   */
  private readonly commentNames = new Map<string, number>();
  /**
   * Ids of bookmarks that have started and not yet ended, by name.
   */
  private readonly bookmarks = new Map<string, number>();
  /** The marked fields around a place, the inmost last: whether they are fields in the new file. */
  readonly openFields: boolean[] = [];
  /** A paragraph has been written. */
  hasText = false;
  private drawings = 0;
  private marks = 0;
  /**
   * Grows over the whole document and is never reset, so all tables draw on one allowance.
   */
  private copied = 0;

  constructor(pack: OdfPackage, file: TargetPackage) {
    this.pack = pack;
    this.file = file;
    this.references = new References(pack.content);
    this.values = new Values(pack.body('office:text'), pack.contentStyles);
    const program = pack.meta?.child('office:meta')?.child('meta:generator')?.text ?? '';
    // A setting counts as off only if it is literally 'false'; a missing one leaves the usual
    // behaviour.
    this.habits = {
      areTabsFromIndent: pack.setting('TabsRelativeToIndent') !== 'false',
      areSidesOfPage: isOfOpenFormats(program),
      arePagesFromRight:
        pack.pageLayout(defaultStyle)?.child('style:page-layout-properties')?.get('style:writing-mode') === 'rl-tb',
      tightSides: [
        ...(pack.setting('AddParaTableSpacingAtStart') === 'false' ? (['before'] as const) : []),
        ...(pack.setting('AddParaSpacingToTableCells') === 'false' ? (['after'] as const) : []),
      ],
    };
  }

  /** Whether there is room for a row of some cells, or for one cell, once more. What has none is lost, and told. */
  hasRoomForCopy(node: OdfElement, cells = 1): boolean {
    // The check looks at what was copied before, not at the new weight, so the last copy may go
    // past the limit. The 23 of a cell with "abc" is charged as 23 + 1 * 2 * 10 = 43.
    const hasRoom = this.copied < mostCopied;
    // Each cell has a paragraph.
    if (hasRoom) this.copied += weigh(node) + cells * 2 * lettersOfElement;
    else this.pack.log('a table has too many rows and cells');
    return hasRoom;
  }

  /** Tells of what no field can say. */
  loseFormula(): void {
    this.pack.log('some formulas and conditions are left out');
  }

  private drawBullet(level: OdfElement): XmlElement | undefined {
    const name = this.pack.picture(level);
    const look = level.child('style:list-level-properties');
    // A side that is missing or comes out as 0 gets the usual size.
    const side = (attribute: string): number => twips(look?.get(attribute)) || usualBullet;
    // Bullet pictures are related from the numbering part, where they are used, not from the main
    // part.
    const links = this.file.linksOf(Types.numbering.filename);
    return name
      ? inlinePicture(links.picture(name), this.nextDrawing(), side('fo:width'), side('fo:height'))
      : undefined;
  }

  nextDrawing(): number {
    return ++this.drawings;
  }

  bookmarkStart(name: string): XmlElement {
    const id = ++this.marks;
    this.bookmarks.set(name, id);
    return xml('w:bookmarkStart', { 'w:id': id, 'w:name': this.references.bookmark(name) });
  }

  bookmarkEnd(name: string): XmlElement | undefined {
    const id = this.bookmarks.get(name);
    // Forgetting the name makes a second end, or an end without a start, give undefined instead of
    // an element with no match.
    this.bookmarks.delete(name);
    return id === undefined ? undefined : xml('w:bookmarkEnd', { 'w:id': id });
  }

  /** Keeps the text of a note, and gives its number. */
  addNote(kind: NoteKind, node: OdfElement, story: Story): number {
    const list = this.notes[kind];
    // The two lines that stand above notes come first.
    const id = list.length + 1;
    const note = xml(`w:${kind}`, { 'w:id': id });
    // The note is listed before its body is converted, so a note added meanwhile gets the next
    // number and not this one again.
    list.push(note);
    const links = this.file.linksOf(Types[`${kind}s`].filename);
    note.children = story.beside(links).blocks(node.child('text:note-body')?.children ?? [], 9000);
    if (note.children.length === 0) note.add(xml('w:p'));
    const label = ownMark(node);
    const shown = label ? xml('w:t', { 'xml:space': 'preserve' }, label) : xml(`w:${kind}Ref`);
    const mark = xml('w:r', {}, xml('w:rPr', {}, xml('w:vertAlign', { 'w:val': 'superscript' })), shown);
    const first = note.child('w:p');
    // Paragraph properties must stay the first child, so the mark goes in at index 1 after them,
    // or at 0 where there are none. A note without a direct paragraph gets no mark.
    if (first) first.children.splice(first.children[0]?.name === 'w:pPr' ? 1 : 0, 0, mark);
    return id;
  }

  addComment(node: OdfElement, story: Story): number {
    // Ids count from 0 and equal the index in the list, which holds because the comment is pushed
    // before its body is converted.
    const id = this.comments.length;
    const author = node.child('dc:creator')?.text ?? '';
    const date = timeIn(node);
    const comment = xml('w:comment', {
      'w:id': id,
      'w:author': author,
      'w:date': date ? `${date}Z` : undefined,
      'w:initials': initialsIn(node),
    });
    this.comments.push(comment);
    const name = node.get('office:name');
    if (name !== undefined) this.commentNames.set(name, id);
    const links = this.file.linksOf(Types.comments.filename);
    comment.children = this.changes.apartFrom(() => story.beside(links).blocks(node.children, 9000));
    // The key below is set on the last paragraph, so a body that is empty or ends in something
    // else, such as a table, gets an empty paragraph.
    if (comment.children.at(-1)?.name !== 'w:p') comment.add(xml('w:p'));
    // The key is the id plus one as eight hexadecimal digits: id 0 gives 00000001, id 9 gives
    // 0000000A. The state entry below must use the same key.
    comment.children.at(-1)!.set('w14:paraId', commentKey(id));
    // A parent is found only if it was added before this point; otherwise the comment is written
    // as one that answers nothing.
    const answered = this.commentOf(node.get('loext:parent-name'));
    const isDone = node.get('loext:resolved') === 'true';
    // Comments that are neither answers nor resolved get no entry.
    if (answered !== undefined || isDone)
      this.commentStates.push(
        xml('w15:commentEx', {
          'w15:paraId': commentKey(id),
          'w15:paraIdParent': answered === undefined ? undefined : commentKey(answered),
          'w15:done': isDone ? 1 : 0,
        }),
      );
    return id;
  }

  commentOf(name: string | undefined): number | undefined {
    return this.commentNames.get(name ?? '');
  }

  private addPart(type: { filename: string; contentType: string; relationType: string }, root: XmlElement): void {
    this.file.addXml(type.filename, type.contentType, root);
    // A part is reached through its relation, so adding the file and relating it from the main
    // part belong together.
    this.file.linksOf(mainPart).relate(type.relationType, type.filename);
  }

  /**
   * Adds the parts that the document's text has filled.
   * @param separator what stands above footnotes, where that is not the usual line
   */
  finish(styles: XmlElement, settings: XmlElement, separator?: XmlElement): void {
    // Call this once all stories are converted, as the lists decide here which parts exist.
    this.addPart(Types.styles, styles);
    this.addPart(Types.settings, settings);
    if (!this.numbering.isEmpty) this.addPart(Types.numbering, this.numbering.root());
    for (const kind of ['footnote', 'endnote'] as const) {
      if (this.notes[kind].length === 0) continue;
      const root = new XmlElement(`w:${kind}s`);
      // These two take ids -1 and 0, which is why addNote starts at 1. A given separator replaces
      // the content of both, for footnotes only; endnotes keep the usual lines.
      const separators = ['separator', 'continuationSeparator'].map((type, index) =>
        xml(
          `w:${kind}`,
          { 'w:type': type, 'w:id': index - 1 },
          (kind === 'footnote' ? separator : undefined) ?? xml('w:p', {}, xml('w:r', {}, xml(`w:${type}`))),
        ),
      );
      root.children = separators.concat(this.notes[kind]);
      this.addPart(Types[`${kind}s`], root);
    }
    if (this.comments.length > 0) this.addPart(Types.comments, xml('w:comments', {}, this.comments));
    if (this.commentStates.length > 0)
      this.addPart(Types.commentsExtended, xml('w15:commentsEx', {}, this.commentStates));
  }
}
