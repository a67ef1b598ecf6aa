/*
 * Reads the parts of a document and writes them as one list of tables into the shared memory.
 * Settings, numbering and styles go first, then the text, and behind it the headers, notes and
 * comments. Files that the text takes in are read before all but the settings, since their lists,
 * styles and notes are joined to those of the document. While the text is written, the reader
 * keeps track of the part whose relations hold at the moment, and sections register their headers
 * for later. Limits on blocks, letters and blanks shorten what is too long and log it.
 */
import {
  c_oSerOtherTableTypes,
  c_oSerParType,
  c_oSerHdrFtrTypes as H,
  c_oSerTableTypes as Table,
} from '#pravik/common/base/codes/binary/documentBinary.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { LinkedTexts } from '../drawingml/LinkedTexts.ts';
import { theme } from '../drawingml/theme.ts';
import { readMacros } from '../package/editorMacros.ts';
import { LostEntries } from '../package/LostEntries.ts';
import { PartReader } from '../package/PartReader.ts';
import { DamagedFileError, PartLinks } from '../package/SourcePackage.ts';
import { namespaces } from '../xml/namespaces.ts';
import { onOff } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { XmlTreeReader } from '../xml/XmlTreeReader.ts';
import { readComments } from './comments.ts';
import {
  adoptHeader,
  type InsertedText,
  readInsertedFile,
  type SharedParts,
  withoutSections,
} from './insertedFiles.ts';
import { cutSection, endSection, sectionEndedBy, withHeaders } from './insertedSections.ts';
import type { DocumentEncoder } from './state.ts';
import { blocks } from './tables/content.ts';
import { equation } from './tables/equations.ts';
import { rolesTable } from './tables/forms.ts';
import { numberingTable } from './tables/numbering.ts';
import { background, buildingBlocks, commentsTable, endnotesTable, footnotesTable } from './tables/parts.ts';
import { sectionProperties } from './tables/section.ts';
import { settingsTable } from './tables/settings.ts';
import { styleTable } from './tables/styles.ts';

interface Header {
  readonly kind: number;
  /**
   * Put off until the headers are written, when the whole text is done.
   */
  readonly read: () => XmlElement | undefined;
}

/**
 * A reference with an unknown type, or with none, counts as the default one.
 */
const headerKinds: Readonly<Record<string, number>> = {
  default: H.HdrFtr_Odd,
  even: H.HdrFtr_Even,
  first: H.HdrFtr_First,
};

/** Paragraphs and tables. No document of people comes near; the editor has no memory for more. */
const mostBlocks = 100_000;
/** Some ten thousand pages. */
const mostLetters = 10_000_000;
/** They stand in one line, however many there are: the page ends long before. */
const mostBlanks = 10_000;
/**
 * One blank more than may stay, so that a search finds just those runs that are too long.
 */
const manyBlanks = ' '.repeat(mostBlanks + 1);

/**
 * Copies up to the limit in each long run and then skips the blanks that are left. Of 10,005
 * blanks, 10,000 are kept and five passed over; a text without such a run is returned as it is.
 */
function withFewerBlanks(letters: string): string {
  let [shown, from] = ['', 0];
  for (let at = letters.indexOf(manyBlanks); at >= 0; at = letters.indexOf(manyBlanks, from)) {
    shown += letters.slice(from, at + mostBlanks);
    from = at + mostBlanks;
    while (letters[from] === ' ') from++;
  }
  return from > 0 ? shown + letters.slice(from) : letters;
}

/** A part with what others add to it. */
function joined(root: XmlElement | undefined, further: XmlElement | undefined): XmlElement | undefined {
  if (!further?.children.length) return root;
  if (!root) return further;
  const isList = (one: XmlElement): boolean => one.name === 'w:num';
  const all = [...root.children, ...further.children];
  root.children = [...all.filter((one) => !isList(one)), ...all.filter(isList)];
  return root;
}

/** A part of the text, and the file that it comes from where that isn't the document. */
interface TextBlock {
  readonly block: XmlElement;
  readonly from?: InsertedText | undefined;
}

/**
 * Depth 2 is that of the children of the body. A block is read to its end before it is handed out,
 * and the next one is opened when the consumer asks for it, so the order of the reader must not be
 * disturbed in between.
 */
function* blocksOf(reader: XmlTreeReader): Iterable<TextBlock> {
  for (let block = reader.openChild(2); block; block = reader.openChild(2)) {
    reader.readContent(block);
    yield { block };
  }
}

/** Reads a document with its parts into a main table. A glossary is a document within the document. */
export class DocumentReader extends PartReader implements DocumentEncoder {
  readonly textBox = blocks;
  readonly equation = equation;
  evenAndOddHeaders = false;
  readonly shapeTypes = new Map<string, XmlElement>();
  readonly linkedTexts = new LinkedTexts();
  private readonly lost = new LostEntries();
  /**
   * Counts across all calls of shorten on this reader; a glossary has a reader and a count of its
   * own.
   */
  private countLetters = 0;
  private readonly headers: Header[] = [];
  private readonly footers: Header[] = [];
  /** Files that texts take in whole, by their names in the package, and the notes of these by names of their own. */
  private readonly inserted = new Map<string, InsertedText>();
  /** The one whose text is being written. */
  private insertedNow: InsertedText | undefined;

  /**
   * Answers the index of the header or footer in its own list, or undefined where the reference
   * leads to no part. writeHeaders writes the lists in the same order, so an entry must never be
   * removed or moved.
   */
  registerHeader(reference: XmlElement, isHeader: boolean): number | undefined {
    const id = reference.get('r:id') ?? '';
    const part = this.part.part(id);
    if (!part) return undefined;
    const list = isHeader ? this.headers : this.footers;
    const kind = headerKinds[reference.get('w:type') ?? 'default'] ?? H.HdrFtr_Odd;
    // Both are held now, because by the time of reading they may belong to another file.
    const { insertedNow, part: links } = this;
    const read = (): XmlElement | undefined => {
      if (!insertedNow) return this.readPart(part);
      const source = links.open(id)!;
      const root = source.readRoot();
      // The relations within the header are those of its own part, so they must be in force before
      // its content is written.
      this.part = source.links;
      return root && adoptHeader(root, insertedNow.lists);
    };
    return list.push({ kind, read }) - 1;
  }

  shorten(letters: string): string {
    let shown = letters;
    if (letters.length > mostBlanks) {
      shown = withFewerBlanks(letters);
      if (shown !== letters) this.log('blanks that no page shows are left out');
    }
    // Below zero once an earlier text has gone over the limit. With 9,999,990 letters counted, a
    // text of 25 keeps its first 10; the count becomes 10,000,015 and later texts come out empty.
    const room = mostLetters - this.countLetters;
    this.countLetters += shown.length;
    if (shown.length <= room) return shown;
    this.log('the text is too long: its end is left out');
    return shown.slice(0, Math.max(room, 0));
  }

  /** The main table: a list whose items are the tables. */
  read(isGlossary = false): void {
    // Room for the length of the list, which closeItem fills in at the end.
    this.memory.WriteLong(0);
    const start = this.memory.pos;
    const settings = this.readRelated('settings');
    const evenAndOdd = settings?.child('w:evenAndOddHeaders');
    // The element alone, without a value, means that it is on.
    this.evenAndOddHeaders = evenAndOdd !== undefined && onOff.encode(evenAndOdd.get('w:val') ?? '1') === 1;
    this.writeTable(Table.Settings, settingsTable, settings);
    // Has to come before the numbering and the styles, which take in its additions, and before the
    // text, which looks up the files found here.
    const further = this.readInserted();
    const numbering = joined(this.readRelated('numbering'), further?.lists);
    this.lost.add('w:num', numbering, 'w:numId');
    this.writeTable(Table.Numbering, numberingTable, numbering);
    this.writeTable(Table.Style, styleTable, joined(this.readRelated('styles'), further?.styles));
    this.writeDocument(isGlossary);
    // Follows the text because the sections register their headers while they are written;
    // earlier, the lists would be empty.
    this.writeHeaders();
    const footnotes = joined(this.readRelated('footnotes'), further?.footnotes);
    this.lost.add('w:footnote', footnotes, 'w:id');
    this.writeTable(Table.Footnotes, footnotesTable, footnotes);
    const endnotes = joined(this.readRelated('endnotes'), further?.endnotes);
    this.lost.add('w:endnote', endnotes, 'w:id');
    this.writeTable(Table.Endnotes, endnotesTable, endnotes);
    const comments = readComments(this.file, this.main, (part) => {
      const root = this.readPart(part);
      // Answers leave the list later on.
      this.lost.add('w:comment', root, 'w:id');
      return root;
    });
    // These didn't pass through the callback above, so they are added on their own.
    this.lost.add('w:comment', further?.comments, 'w:id');
    this.writeTable(Table.Comments, commentsTable, joined(comments, further?.comments));
    this.lost.tell(this.log);
    this.writeTheme();
    // A glossary skips this step, so the nesting ends after one level.
    if (!isGlossary) this.writeGlossary();
    if (!isGlossary) this.writeInformation(Table);
    if (!isGlossary) this.writeRoles();
    this.writeKeptParts(Table.PackageParts, !isGlossary);
    closeItem(this.memory, start);
  }

  /** Reads the files that texts take in. Answers what they add to the lists, the styles and the notes of the document. */
  private readInserted(): SharedParts | undefined {
    const { file, main, log } = this;
    // Headers, notes and comments can take in files too, each through relations of its own.
    const owners = main.getRels().rels.flatMap(({ relationshipType, targetFullName }) => {
      const isText = /\/(header|footer|footnotes|endnotes|comments)$/.test(relationshipType);
      return (isText && file.parts.getPart(targetFullName)) || [];
    });
    const chunks = [main, ...owners].flatMap((owner) =>
      owner.getRels().rels.flatMap((relation) => {
        // Only files taken in by the main part may bring notes.
        const part = relation.relationshipType.endsWith('/aFChunk') && file.parts.getPart(relation.targetFullName);
        return part ? { part, canHaveNotes: owner === main } : [];
      }),
    );
    if (chunks.length === 0) return undefined;
    // Files are read against the entries that the document has already, and add theirs to the same
    // roots.
    const all: SharedParts = {
      lists: this.readRelated('numbering') ?? new XmlElement('w:numbering'),
      styles: this.readRelated('styles') ?? new XmlElement('w:styles'),
      footnotes: this.readRelated('footnotes') ?? new XmlElement('w:footnotes'),
      endnotes: this.readRelated('endnotes') ?? new XmlElement('w:endnotes'),
      comments: this.readRelated('comments') ?? new XmlElement('w:comments'),
    };
    // Remembers the document's own entries, so that the last step can drop them and leave just the
    // additions. Without this, joined would write them twice.
    const known = new Set(Object.values(all).flatMap(({ children }) => children));
    for (const { part, canHaveNotes } of chunks) {
      // A file that is taken in at several places is read once.
      const bytes = this.inserted.has(part.uri) ? undefined : file.readBytes(part);
      const found = bytes && readInsertedFile(bytes, part.contentType ?? '', all, canHaveNotes, file.media, log);
      if (!found) continue;
      this.inserted.set(part.uri, found);
      for (const [name, note] of found.notes) this.inserted.set(name, note);
    }
    for (const root of Object.values(all)) root.children = root.children.filter((child) => !known.has(child));
    return all;
  }

  /**
   * Where the relation leads to no part, it is itself the key: notes are stored under names of
   * their own.
   */
  private findInserted(relation: string): InsertedText | undefined {
    return this.inserted.get(this.part.part(relation, true)?.uri ?? relation);
  }

  /**
   * Answers false where no such file was read, and has then written nothing.
   */
  writeInserted(relation: string): boolean {
    const inserted = this.findInserted(relation);
    if (!inserted) return false;
    this.part.part(relation);
    if (inserted.lastSection) this.log('the page settings of a file within a cell, a header or a note are left out');
    // Sections can't be kept at this place, so the blocks lose theirs; partSections deals with
    // files that stand directly in the body.
    const all = inserted.lastSection ? inserted.blocks.map(withoutSections) : inserted.blocks;
    this.fromInserted(inserted, () => {
      for (const block of all) blocks.encodeChild(this, block);
    });
    return true;
  }

  /**
   * The former part and file are held in local variables, so that a file within a file returns to
   * the right one.
   */
  private fromInserted(inserted: InsertedText, write: () => void): void {
    const { part, insertedNow } = this;
    this.part = inserted.links;
    this.insertedNow = inserted;
    write();
    this.part = part;
    this.insertedNow = insertedNow;
  }

  /** The text is read block by block: a long document never stands in memory as a whole. */
  private writeDocument(isGlossary: boolean): void {
    const text = this.file.read(this.main);
    this.lost.look(text ?? '');
    const reader = new XmlTreeReader(text ?? '');
    const root = reader.openRoot();
    if (!root || !/:(document|glossaryDocument)$/.test(root.name)) {
      throw new DamagedFileError('the file holds no document');
    }
    this.part = new PartLinks(this.file, this.main);
    const mark = items.open(this.memory, Table.Document);
    let behind: XmlElement | undefined;
    // A glossary holds w:docParts in place of a body, so the checks for a body and a text don't
    // apply to it.
    let hasBody = isGlossary;
    let hasText = isGlossary;
    for (let child = reader.openChild(1); child; child = reader.openChild(1)) {
      if (child.name === 'w:body') {
        hasBody = true;
        hasText = this.writeBody(this.hasInsertedSections() ? this.partSections(reader) : blocksOf(reader));
      } else {
        reader.readContent(child);
        // Kept back until the children are through, as its table is written behind the text.
        if (child.name === 'w:background') behind = child;
        else if (isGlossary && child.name === 'w:docParts')
          this.writeTable(c_oSerParType.DocParts, buildingBlocks, child);
      }
    }
    // An empty body is accepted in a file that is whole, but not in one that breaks off before its
    // first block.
    if (!hasBody || (reader.isCutOff && !hasText)) throw new DamagedFileError('the document has no text');
    this.writeTable(c_oSerParType.Background, background, behind);
    const macros = isGlossary ? undefined : readMacros(new PartLinks(this.file, this.main));
    if (macros) items.bytes(this.memory, c_oSerParType.JsaProject, macros);
    closeItem(this.memory, mark);
    if (reader.isCutOff) this.log('the text ends early');
    if (reader.hasWrongNames) this.log('the text is damaged');
    if (reader.isTooDeep) this.log('the text is nested too deeply');
  }

  private hasInsertedSections(): boolean {
    return [...this.inserted.values()].some(({ lastSection }) => lastSection);
  }

  /** The text of a document with files in it that have several sections: these keep their pages. */
  private *partSections(reader: XmlTreeReader): Iterable<TextBlock> {
    // Needs all blocks at once, because a file must know the section that ends behind it.
    const all = [...blocksOf(reader)].map(({ block }) => block);
    // A section ends with a w:sectPr of its own or with a block that holds one.
    const endOf = (block: XmlElement): XmlElement | undefined =>
      block.name === 'w:sectPr' ? block : sectionEndedBy(block);
    const own = (blocks: readonly XmlElement[]): TextBlock[] => blocks.map((block) => ({ block }));
    // The sections ended so far, from which withHeaders completes the next one.
    const before: XmlElement[] = [];
    /** What stands in the section so far. */
    let open: XmlElement[] = [];
    /** The pages of what is left of a section that a file has cut. */
    let rest: TextBlock | undefined;
    for (const [index, block] of all.entries()) {
      const relation = block.name === 'w:altChunk' ? (block.get('r:id') ?? '') : '';
      const inserted = relation ? this.findInserted(relation) : undefined;
      if (inserted?.lastSection) {
        this.part.part(relation);
        const next =
          all
            .slice(index + 1)
            .map(endOf)
            .find(Boolean) ?? new XmlElement('w:sectPr');
        // If an earlier file has cut this section already, what is left of it counts, not the
        // section as it stands in the document.
        const section = rest?.block ?? withHeaders(next, before);
        // Closes what stood before the file with the pages of the document. With a paragraph, a
        // file, a paragraph and a w:sectPr, the first paragraph is ended here, then comes the
        // file, and the second paragraph gets the rest.
        if (open.length) yield* own(endSection(open, section));
        open = [];
        const { isEnded, rest: left } = cutSection(section, inserted.lastSection);
        // With nothing behind it, the file's last pages are those of the document.
        const isReplaced = isEnded && all[index + 1] === next;
        const text = isEnded && !isReplaced ? endSection(inserted.blocks, inserted.lastSection) : inserted.blocks;
        for (const one of text) yield { block: one, from: inserted };
        // Kept for the next end of a section, which it replaces. If the pages are the file's, they
        // carry the file along, so that their relations are looked up there.
        rest = isReplaced ? { block: inserted.lastSection, from: inserted } : { block: left };
        continue;
      }
      const end = endOf(block);
      if (!end) {
        open.push(block);
        continue;
      }
      before.push(end);
      yield* own(open);
      open = [];
      if (!rest) yield { block };
      else if (block === end) yield rest;
      else yield* own(endSection([withoutSections(block)], rest.block));
      rest = undefined;
    }
    // Blocks behind the last end of a section; without this they would be lost.
    yield* own(open);
  }

  /** Tells whether there was anything. */
  private writeBody(all: Iterable<TextBlock>): boolean {
    let count = 0;
    for (const { block, from } of all) {
      // Goes on through blocks beyond the limit without writing them, so that the reader comes to
      // the end of the body and the pages of later sections are still kept.
      if (++count > mostBlocks && block.name !== 'w:sectPr') continue;
      const write = (): void => {
        if (block.name === 'w:sectPr') this.writeTable(c_oSerParType.sectPr, sectionProperties, block);
        else blocks.encodeChild(this, block);
      };
      if (from) this.fromInserted(from, write);
      else write();
    }
    if (count > mostBlocks) this.log('the text is too long: its end is left out');
    return count > 0;
  }

  private writeHeaders(): void {
    const mark = items.open(this.memory, Table.HdrFtr);
    for (const [type, list] of [
      [H.Header, this.headers],
      [H.Footer, this.footers],
    ] as const) {
      if (list.length === 0) continue;
      const listMark = items.open(this.memory, type);
      for (const { kind, read } of list) {
        const root = read();
        const entry = items.open(this.memory, kind);
        const content = items.open(this.memory, H.HdrFtr_Content);
        // An entry is written even when its part can't be read, empty, so that the indexes given
        // out by registerHeader still fit.
        if (root) blocks.encode(this, root);
        closeItem(this.memory, content);
        closeItem(this.memory, entry);
      }
      closeItem(this.memory, listMark);
    }
    closeItem(this.memory, mark);
  }

  private writeTheme(): void {
    const root = this.readRelated('theme');
    if (!root) return;
    this.writeItem(Table.Other, () => this.writeTable(c_oSerOtherTableTypes.DocxTheme, theme, root));
  }

  /** Those who fill in forms stand in a part that other programs keep as it is. */
  private writeRoles(): void {
    for (const relation of this.main.getRels().rels) {
      const isData = relation.relationshipType.endsWith('/customXml');
      const part = isData ? this.file.parts.getPart(relation.targetFullName) : null;
      // Looks for the namespace in the raw text first, which spares the parsing of other data; the
      // name of the root then decides. The first part that fits is written and the rest are not
      // looked at.
      const root = part && this.file.read(part)?.includes(namespaces['pf']!) ? this.file.readRoot(part) : undefined;
      if (root?.name !== 'pf:roles') continue;
      this.file.follow(relation);
      this.writeTable(Table.FormRoles, rolesTable, root);
      return;
    }
  }

  private writeGlossary(): void {
    const part = this.file.related(this.main, 'glossaryDocument');
    if (!part) return;
    // The table's body is a main table, which begins with its own length.
    this.memory.WriteByte(Table.Glossary);
    const start = this.memory.pos;
    try {
      // Writes into the same memory and log, but with lists of headers and inserted files of its
      // own.
      new DocumentReader(this.file, part, this.memory, this.log).read(true);
    } catch (error) {
      if (!(error instanceof DamagedFileError)) throw error;
      this.log('the building blocks are damaged and left out');
      // One byte before the start is the type written above, so whatever comes next overwrites the
      // whole failed table. Other errors are passed on.
      this.memory.Seek(start - 1);
    }
  }
}
