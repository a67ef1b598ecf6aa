/*
 * Turns stretches of a document's text into paragraphs, tables and runs. StoryWriter.write cuts a
 * stretch at the letters that end paragraphs, gives each paragraph to an InlineWriter and lets a
 * TableStack gather them into cells and rows. The InlineWriter collects letters of one look into
 * runs and closes a run before the look or the state of a field changes. Open fields are kept in
 * one list for the whole stretch, since a field can run over several paragraphs. The text of a box
 * comes back into write through anchoredDrawing, with the same cache, written boxes and change
 * numbers.
 */
import { signOfLife } from '#pravik/common/base/signOfLife.ts';
import type { TargetLinks } from '../binary/state.ts';
import { fieldMark, usualFormula } from '../docx/newFields.ts';
import { newObject } from '../docx/newObject.ts';
import { symbolOfCode } from '../docx/symbolField.ts';
import type { DrawnShape } from '../escher/DrawnShape.ts';
import { writeEarly } from '../xml/writeEarly.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { type CharacterContext, type CharacterFormat, readCharacterFormat } from './characterFormat.ts';
import type { DocumentFile } from './DocumentFile.ts';
import type { Drawings } from './Drawings.ts';
import { readFormField } from './formField.ts';
import { type ParagraphFormat, readParagraphFormat } from './paragraphFormat.ts';
import type { Styles } from './Styles.ts';
import { TableStack } from './TableStack.ts';
import { readRowFormat } from './tableFormat.ts';
import type { Attributes } from './values.ts';

/** Letters with a meaning. */
const Letter = {
  Picture: 1,
  Note: 2,
  Separator: 3,
  LongSeparator: 4,
  Comment: 5,
  CellEnd: 7,
  Anchor: 8,
  Tab: 9,
  LineBreak: 11,
  PageBreak: 12,
  ParagraphEnd: 13,
  ColumnBreak: 14,
  FieldStart: 19,
  FieldMiddle: 20,
  FieldEnd: 21,
  FixedHyphen: 30,
  SoftHyphen: 31,
  Symbol: 40,
  ControlStart: 60,
  ControlEnd: 62,
} as const;

/** Fields whose result is a drawing that stands by itself. */
const embedding = /^\s*EMBED\s+([^\s\\"]+)/;
/**
 * LINK counts only without the switches h, r, t and u: "LINK a b \p" is drawn, "LINK a b \h" is an
 * ordinary field with its result as text.
 */
const drawnField = /^\s*(EMBED|SHAPE|CONTROL|LINK(?!.*\\[hrtu]\b))\b/;
/**
 * Bounds how far the code of a field is looked at, so that a field without a middle does not draw
 * in the rest of the text.
 */
const longestCode = 400;

interface Field {
  /**
   * True from the start letter to the middle letter. While it is true, letters are written as
   * instructions, or dropped if the field is drawn.
   */
  isCode: boolean;
  /** Where it begins. */
  place: number;
  /** The program of an object that the field shows, and its number. */
  program?: string | undefined;
  /**
   * Known only once the middle letter is reached, because the look of that letter carries it.
   */
  object?: number;
  /**
   * Such a field gets no begin, separate or end mark, and its code is dropped: only its result is
   * written.
   */
  isDrawn: boolean;
  /** The drawing that is anchored in its result stands in the text as a letter does. */
  isShape: boolean;
  /**
   * Kept after it is written, because the data of a form field turns up later in the code and is
   * then put into this element.
   */
  start: XmlElement;
}

export interface Note {
  readonly kind: 'footnote' | 'endnote';
  readonly id: number;
}

/** What stands at places of the text besides its letters. */
export interface TextMarks {
  /** Starts and ends of bookmarks and of the stretches that comments are about. */
  readonly elements: ReadonlyMap<number, readonly XmlElement[]>;
  /**
   * The keys of this map and of the two below are places in the whole text, not within a stretch.
   */
  readonly notes: ReadonlyMap<number, Note>;
  readonly comments: ReadonlyMap<number, number>;
  readonly anchors: ReadonlyMap<number, Bytes>;
  /** Pictures that lists show, and not the text. */
  readonly bullets: TextRange;
  /** The places where fields begin that keep their results. */
  readonly lockedFields: ReadonlySet<number>;
  /** The properties of the sections that end with a letter. */
  readonly sections: ReadonlyMap<number, XmlElement>;
}

/**
 * The letter at the end is not part of the range, so equal ends make an empty one.
 */
export interface TextRange {
  readonly from: number;
  readonly to: number;
}

/** The text of a box, and the number of one that runs through several, with the place of the box among them. */
export interface RangeOfBox extends TextRange {
  /**
   * The box with seq 0 carries the text of the whole chain; the others only point to it by id and
   * seq.
   */
  readonly linked?: { readonly id: number; readonly seq: number };
}
/** Where the text of a shape is, in the pages or in their heads. */
export type BoxText = (shape: DrawnShape, anchorPlace: number) => RangeOfBox | undefined;

const markOf = { footnote: 'w:footnoteRef', endnote: 'w:endnoteRef', comment: 'w:annotationRef' } as const;

/** Writes stretches of the text as paragraphs and tables. */
export class StoryWriter {
  private readonly file: DocumentFile;
  private readonly styles: Styles;
  private readonly drawings: Drawings;
  private readonly context: Omit<CharacterContext, 'isOn'>;
  private readonly marks: TextMarks;
  private readonly boxText: BoxText;
  /**
   * Keyed by the list object itself and then by style: the same list gives another look under
   * another style, since switches depend on what the style has on.
   */
  private readonly formats = new Map<Bytes, Map<number, CharacterFormat>>();
  /**
   * The places where texts of boxes begin. It lasts as long as the writer, so a text is written
   * once even if two calls of write meet its box.
   */
  private readonly writtenBoxes = new Set<number>();
  /**
   * The number last given to a tracked change. Changes of rows, paragraphs and runs all count on
   * from it, so numbers do not repeat within one writer.
   */
  private lastChange = 0;

  constructor(
    file: DocumentFile,
    styles: Styles,
    drawings: Drawings,
    context: Omit<CharacterContext, 'isOn'>,
    marks: TextMarks,
    boxText: BoxText,
    private readonly objectOf: (number: number) => Uint8Array | undefined = () => undefined,
  ) {
    this.file = file;
    this.styles = styles;
    this.drawings = drawings;
    this.context = context;
    this.marks = marks;
    this.boxText = boxText;
  }

  /**
   * The paragraphs and tables of a stretch.
   * @param kind the text of a note or a comment begins with a mark of its own kind
   * @param body takes the paragraphs and tables of a text that may be long
   */
  write({ from, to }: TextRange, links: TargetLinks, kind?: keyof typeof markOf, body?: XmlElement): XmlElement[] {
    const { file, styles, marks } = this;
    // The lengths come from the file and may promise more text than there is.
    const end = Math.min(to, file.text.length);
    const tables = new TableStack((style) => styles.id(style), body?.children ?? []);
    // Shared by the InlineWriters of all paragraphs here, but not with the text of a box, which
    // has its own call and its own list.
    const fields: Field[] = [];
    // Elements that found no paragraph of their own yet: marks at the end of a row, and page or
    // column breaks that ended a paragraph. They open the next paragraph.
    let passed: XmlElement[] = [];
    let last: XmlElement | undefined;
    for (let at = from; at < end; ) {
      const mark = this.paragraphEnd(at, end);
      const hasMark = mark < end;
      // The properties of a paragraph hang on the letter that ends it. A stretch cut off before
      // such a letter takes those at its last letter.
      const { style, properties } = file.paragraphAt(hasMark ? mark : end - 1);
      const each = file.eachParagraphProperty.bind(file, properties);
      const format = readParagraphFormat(styles.id(style), each);
      // The end of a row is a paragraph in the file but not in the result. It closes the row, and
      // its properties describe the row and not a text.
      if (format.endsRow && format.depth > 0) {
        const { inserted, deleted } = this.format(mark, style).format;
        // Some programs give the end of a row the look of what follows. A whole row takes the ends of its cells along.
        const cell = this.format(Math.max(mark - 1, from), style).format;
        const review = [
          inserted && cell.inserted && this.change('w:ins', inserted),
          deleted && cell.deleted && this.change('w:del', deleted),
        ];
        // The same property list is read a second time, now for what it says of the row.
        const row = readRowFormat(each);
        const about = {
          'w:author': this.context.authors[row.changed?.author ?? -1] ?? '',
          'w:date': row.changed?.date,
        };
        tables.endRow(format.depth, row, { review, noteChange: (name, before) => this.change(name, about, before) });
        // Bookmarks and comments may start or end here, where no paragraph is written. Dropping
        // them would leave their other halves alone.
        for (let place = at; place <= mark; place++) passed.push(...(marks.elements.get(place) ?? []));
      } else {
        const paragraph = xml('w:p', {}, this.paragraphProperties(format, mark, hasMark, style));
        paragraph.children.push(...passed);
        passed = [];
        new InlineWriter(this, paragraph, fields, links, style, kind).write(at, mark);
        tables.add(format.depth, paragraph);
        // Only after a paragraph outside tables: within one, the table is still growing and more
        // cells may follow.
        if (body && format.depth === 0) writeEarly(body);
        // A cell of an outer table ends with a letter of its own, one of an inner table with an
        // ordinary paragraph whose properties say so.
        const isCellEnd = file.text.charCodeAt(mark) === Letter.CellEnd || format.endsInnerCell;
        if (isCellEnd && format.depth > 0) tables.endCell(format.depth);
        last = paragraph;
      }
      // A break that ended the paragraph belongs before what follows. "one", page break, "two"
      // becomes a paragraph "one" and a paragraph that begins with the break and goes on with
      // "two".
      if (hasMark && this.isBreak(mark)) passed.push(xml('w:r', {}, plainElements[file.text.charCodeAt(mark)]!()));
      at = mark + 1;
    }
    // Fields still open when the stretch ends are closed in its last paragraph, or their begin
    // marks would have no partner. Drawn fields never got a begin mark.
    last?.children.push(...passed, ...fields.filter(({ isDrawn }) => !isDrawn).map(() => fieldMark('end')));
    const content = tables.finish();
    // A cell, a note or a box has to close with a paragraph, so one is added after a table and for
    // an empty stretch.
    if (content[content.length - 1]?.name !== 'w:p') content.push(xml('w:p'));
    return content;
  }

  /**
   * Gives the look at a place and where it stops being valid. The result may come from the cache
   * and its properties element then stands in many runs, so callers must not alter it.
   */
  format(place: number, style: number): { end: number; format: CharacterFormat } {
    const { end, properties, changes } = this.file.charactersAt(place);
    let byStyle = this.formats.get(properties);
    if (!byStyle) this.formats.set(properties, (byStyle = new Map()));
    // A list with changes beside it passes the cache by, because the key knows only the list and
    // would give back the look without them.
    let format = changes ? undefined : byStyle.get(style);
    if (!format) {
      // Switches in the text can refer to what the style has on, so the reader needs a way to ask
      // for it.
      const isOn = (code: number): boolean => this.styles.isOn(style, code);
      format = this.withChange(
        readCharacterFormat(changes ? [properties, changes] : [properties], { ...this.context, isOn }),
      );
      if (!changes) byStyle.set(style, format);
    }
    return { end, format };
  }

  /** The look with what it was before somebody changed it. */
  private withChange(format: CharacterFormat): CharacterFormat {
    const { reformatted, properties = xml('w:rPr') } = format;
    if (!reformatted) return format;
    properties.children.push(this.change('w:rPrChange', reformatted.about, reformatted.before ?? xml('w:rPr')));
    return { ...format, properties };
  }

  get text(): string {
    return this.file.text;
  }

  get textMarks(): TextMarks {
    return this.marks;
  }

  /**
   * The number is taken before the content is wrapped but after the content was made, so an inner
   * change has a lower number than the one around it.
   */
  change(name: string, attributes: Attributes, ...content: XmlElement[]): XmlElement {
    return xml(name, { 'w:id': ++this.lastChange, ...attributes }, content);
  }

  inlineDrawing(location: number, links: TargetLinks): XmlElement | undefined {
    return this.drawings.inline(location, links);
  }

  /** A picture with the object that it shows. */
  embedded(drawing: XmlElement, program: string, number: number, links: TargetLinks): XmlElement {
    const bytes = this.objectOf(number);
    // Without bytes, or if no object can be made of them, the picture alone is kept.
    return (bytes && newObject(drawing, { program, bytes }, number, links)) ?? drawing;
  }

  formField(location: number): XmlElement | undefined {
    return readFormField(this.file.data, location);
  }

  anchoredDrawing(place: number, links: TargetLinks, isInText: boolean): XmlElement | undefined {
    const anchor = this.marks.anchors.get(place);
    return (
      anchor &&
      this.drawings.anchored(anchor, links, isInText, (shape) => {
        const range = this.boxText(shape, place);
        const linked = range?.linked;
        // Any number above 0 is a later box of a chain. It must not write the text again, so it
        // leaves before the check for written boxes.
        if (linked?.seq) return xml('wps:linkedTxbx', linked);
        // Each text is that of one box: in a damaged file a box could lie within its own.
        if (!range || this.writtenBoxes.has(range.from)) return undefined;
        // Noted before the text is written and not after: write may meet the same box again
        // inside, and only this entry stops it there.
        this.writtenBoxes.add(range.from);
        return xml('wps:txbx', { id: linked?.id }, xml('w:txbxContent', {}, this.write(range, links)));
      })
    );
  }

  /**
   * Finds the letter that ends the paragraph, or gives the limit if there is none. A page break
   * that carries a section always ends one; other breaks do so only where the file says that a
   * paragraph ends.
   */
  private paragraphEnd(from: number, limit: number): number {
    const { text } = this.file;
    for (let at = from; at < limit; at++) {
      const letter = text.charCodeAt(at);
      if (letter === Letter.ParagraphEnd || letter === Letter.CellEnd) return at;
      if (letter === Letter.PageBreak && this.marks.sections.has(at)) return at;
      if (this.isBreak(at) && this.file.endsParagraph(at)) return at;
    }
    return limit;
  }

  /** Whether a letter begins a new page or column within a section. Some programs end paragraphs with it. */
  private isBreak(place: number): boolean {
    const letter = this.file.text.charCodeAt(place);
    return letter === Letter.ColumnBreak || (letter === Letter.PageBreak && !this.marks.sections.has(place));
  }

  private paragraphProperties(
    { properties, changed, renumbered }: ParagraphFormat,
    mark: number,
    hasMark: boolean,
    style: number,
  ): XmlElement | undefined {
    const section = this.marks.sections.get(mark);
    const about = ({ author, date }: NonNullable<typeof changed | typeof renumbered>): Attributes => ({
      'w:author': this.context.authors[author] ?? '',
      'w:date': date,
    });
    if (renumbered) {
      const { before } = renumbered;
      // Without an earlier number the numbering itself is new and counts as an insertion;
      // otherwise the old text is kept as the original.
      const name = before === undefined ? 'w:ins' : 'w:numberingChange';
      properties?.child('w:numPr')?.add(this.change(name, { ...about(renumbered), 'w:original': before }));
    }
    // The look of the end letter is that of the paragraph mark. A stretch without such a letter
    // has no mark to describe.
    const format = hasMark ? this.format(mark, style).format : undefined;
    // The standard fixes the order: insertion and deletion first, then the rest of the look.
    // Below, the look of the mark, the section and the change of the paragraph follow in that
    // order too.
    const letters = xml(
      'w:rPr',
      {},
      format?.inserted && this.change('w:ins', format.inserted),
      format?.deleted && this.change('w:del', format.deleted),
    );
    letters.children.push(...(format?.properties?.children ?? []));
    // Nothing to add, so the properties are returned as they are, which may be none at all.
    if (letters.children.length === 0 && !section && !changed) return properties;
    const result = properties ?? xml('w:pPr');
    if (letters.children.length > 0) result.children.push(letters);
    if (section) result.children.push(section);
    if (changed) result.children.push(this.change('w:pPrChange', about(changed), changed.before ?? xml('w:pPr')));
    return result;
  }
}

/**
 * Letters below 32 that turn into one element without further knowledge. Functions, because each
 * place in the text needs an element of its own.
 */
const plainElements: Readonly<Record<number, () => XmlElement>> = {
  [Letter.Separator]: () => xml('w:separator'),
  [Letter.LongSeparator]: () => xml('w:continuationSeparator'),
  [Letter.Tab]: () => xml('w:tab'),
  [Letter.LineBreak]: () => xml('w:br'),
  [Letter.PageBreak]: () => xml('w:br', { 'w:type': 'page' }),
  [Letter.ColumnBreak]: () => xml('w:br', { 'w:type': 'column' }),
  [Letter.FixedHyphen]: () => xml('w:noBreakHyphen'),
  [Letter.SoftHyphen]: () => xml('w:softHyphen'),
};

/** Some programs say of the whole text of a field that it is signs. */
const plainLetter = /[^\p{Cc}<>]/u;

/** Writes the letters of one paragraph as runs. */
class InlineWriter {
  private readonly story: StoryWriter;
  private readonly into: XmlElement;
  /**
   * The list belongs to StoryWriter.write. Fields opened in an earlier paragraph are already in
   * it, and those left open here stay for the next.
   */
  private readonly fields: Field[];
  private readonly links: TargetLinks;
  private readonly style: number;
  private readonly kind: keyof typeof markOf | undefined;
  private format!: CharacterFormat;
  private hasSigns = false;
  private content: XmlElement[] = [];
  private letters = '';

  constructor(
    story: StoryWriter,
    into: XmlElement,
    fields: Field[],
    links: TargetLinks,
    style: number,
    kind: keyof typeof markOf | undefined,
  ) {
    this.story = story;
    this.into = into;
    this.fields = fields;
    this.links = links;
    this.style = style;
    this.kind = kind;
  }

  write(from: number, to: number): void {
    const { text, textMarks } = this.story;
    let at = from;
    while (at < to) {
      signOfLife();
      // One look may reach beyond the paragraph, hence the limit below. Its end has to lie after
      // the place asked for, or the loop would not move on.
      const { end, format } = this.story.format(at, this.style);
      this.format = format;
      const limit = Math.min(end, to);
      // Trusts the look only if the stretch holds nothing but control letters and angle brackets.
      // With one ordinary letter in it, the brackets are text and are kept.
      this.hasSigns = format.isSign && !plainLetter.test(text.slice(at, limit));
      for (; at < limit; at++) {
        const marks = textMarks.elements.get(at);
        if (marks) this.addBeside(...marks);
        this.letter(text, at);
      }
      // Closed while the format still is that of these letters, since endRun reads properties and
      // changes from it.
      this.endRun();
    }
    // The letter that ends the paragraph is not written, but marks that stand at it belong to the
    // end of this paragraph.
    this.into.children.push(...(textMarks.elements.get(to) ?? []));
  }

  /**
   * Looks at all open fields and not only the innermost: the result of a field that lies in the
   * code of another is still part of that code.
   */
  private get isCode(): boolean {
    return this.fields.some(({ isCode }) => isCode);
  }

  private letter(text: string, at: number): void {
    const { textMarks } = this.story;
    if (at >= textMarks.bullets.from && at < textMarks.bullets.to) return;
    const code = text.charCodeAt(at);
    const note = textMarks.notes.get(at);
    if (note) {
      // A note with a mark typed by hand has an ordinary letter at its place. The reference then
      // says that a mark follows, and the letter goes on below to be written as text.
      const hasOwnMark = code !== Letter.Note;
      const attributes = { 'w:customMarkFollows': hasOwnMark ? 1 : undefined, 'w:id': note.id };
      this.add(xml(`w:${note.kind}Reference`, attributes));
      if (!hasOwnMark) return;
    }
    const { symbol } = this.format;
    if (code === Letter.Symbol && symbol) {
      this.add(xml('w:sym', { 'w:font': symbol.font, 'w:char': symbol.letter }));
      return;
    }
    // Between such signs stands what a program may fill in.
    if (this.hasSigns && (code === Letter.ControlStart || code === Letter.ControlEnd)) return;
    // Letters are only gathered here, and become one text element when something else interrupts
    // them.
    if (code >= 32) {
      this.letters += text[at];
      return;
    }
    const make = plainElements[code];
    const { clears } = this.format;
    // Breaks that go past a floating object need the side from the look, so this comes before the
    // plain break of the table above.
    if (code === Letter.LineBreak && clears) this.add(xml('w:br', { 'w:type': 'textWrapping', 'w:clear': clears }));
    else if (make) this.add(make());
    else this.special(code, text, at);
  }

  private special(code: number, text: string, at: number): void {
    const { story, links, format, kind } = this;
    const { textMarks } = story;
    if (code === Letter.Picture) {
      if (format.location === undefined || format.isObject) return;
      // The letter stands for data of a form field and not for a picture. The data goes into the
      // begin mark of the innermost field, which is already in the paragraph.
      if (format.holdsFormData) {
        const data = story.formField(format.location);
        const start = this.fields[this.fields.length - 1]?.start.child('w:fldChar');
        if (data && start) start.children = [data];
      } else {
        const drawing = story.inlineDrawing(format.location, links);
        const { program, object } = this.fields[this.fields.length - 1] ?? {};
        const isObject = drawing && program && object !== undefined;
        this.add(isObject ? story.embedded(drawing, program, object, links) : drawing);
      }
    } else if (code === Letter.Anchor) {
      const isInText = this.fields.at(-1)?.isShape === true;
      this.add(story.anchoredDrawing(at, links, isInText));
    } else if (code === Letter.Note || (code === Letter.Comment && kind === 'comment')) {
      // In a note or comment the letter stands for its own mark. In other texts it adds nothing
      // here, as references were dealt with in letter.
      if (kind) this.add(xml(markOf[kind]));
    } else if (code === Letter.Comment) {
      const id = textMarks.comments.get(at);
      if (id !== undefined) this.add(xml('w:commentReference', { 'w:id': id }));
    } else if (code === Letter.FieldStart) {
      this.endRun();
      const start = fieldMark('begin');
      if (textMarks.lockedFields.has(at)) start.child('w:fldChar')!.set('w:fldLock', 1);
      // Cut at the first middle letter before the test, so that words in the result cannot make a
      // field look drawn. For " EMBED x " the match gives EMBED, and the field is drawn.
      const ahead = text.slice(at + 1, at + longestCode);
      const drawn = drawnField.exec(ahead.split(String.fromCharCode(Letter.FieldMiddle), 1)[0]!)?.[1];
      const isDrawn = drawn !== undefined;
      const program = embedding.exec(text.slice(at + 1, at + 100))?.[1];
      this.fields.push({ isCode: true, place: at, isDrawn, isShape: drawn === 'SHAPE', start, program });
      if (!isDrawn) this.addBeside(start);
    } else if (code === Letter.FieldMiddle) {
      const field = this.fields[this.fields.length - 1];
      if (!field?.isCode) return;
      // Must come before isCode changes: the letters gathered so far are code, and would otherwise
      // be written as visible text or, in a drawn field, not be dropped.
      this.endRun();
      field.isCode = false;
      if (format.isObject && format.location) field.object = format.location;
      if (!field.isDrawn) this.addBeside(fieldMark('separate'));
    } else if (code === Letter.FieldEnd) {
      const field = this.fields[this.fields.length - 1];
      if (!field) return;
      this.endRun();
      // The field ends without a middle and so has no result. If its code names a symbol, that
      // symbol is written as the result, between a separate mark and the end.
      if (field.isCode && !field.isDrawn) {
        const code = text.slice(field.place + 1, Math.min(at, field.place + longestCode));
        const shown = symbolOfCode(code);
        field.isCode = false;
        if (shown) {
          this.addBeside(fieldMark('separate'));
          this.add(shown);
          this.endRun();
        }
      }
      // Removed only after endRun, which still needs the field to know how to write its last
      // letters.
      this.fields.pop();
      if (!field.isDrawn) this.addBeside(fieldMark('end'));
    }
  }

  private add(element: XmlElement | undefined): void {
    if (!element) return;
    // Letters gathered before must come first: "a", tab, "b" gives text, tab and text in this
    // order within one run.
    this.endLetters();
    this.content.push(element);
  }

  /** Something that stands between runs. */
  private addBeside(...elements: readonly XmlElement[]): void {
    this.endRun();
    for (const element of elements) {
      const { properties } = this.format;
      // Marks of fields are runs too and take the look of the place. Properties have to be the
      // first child of a run.
      if (element.name === 'w:r' && properties) element.children.unshift(properties);
      this.into.children.push(element);
    }
  }

  private endLetters(): void {
    if (!this.letters) return;
    const { deleted } = this.format;
    // Deleted text has element names of its own, for code as well as for visible letters.
    const name = this.isCode ? (deleted ? 'w:delInstrText' : 'w:instrText') : deleted ? 'w:delText' : 'w:t';
    const text = this.isCode ? usualFormula(this.letters) : this.letters;
    this.content.push(xml(name, { 'xml:space': 'preserve' }, text));
    this.letters = '';
  }

  private endRun(): void {
    this.endLetters();
    if (this.content.length === 0) return;
    const { properties, inserted, deleted } = this.format;
    // Code of a drawn field is dropped, also where the code lies in an outer field. The content is
    // emptied before the return, or it would slip into the next run.
    const isLost = this.fields.some(({ isCode, isDrawn }) => isCode && isDrawn);
    let run = xml('w:r', {}, properties, this.content);
    this.content = [];
    if (isLost) return;
    // The deletion is wrapped first, so text that was inserted and later deleted stands as a
    // deletion within an insertion.
    if (deleted) run = this.story.change('w:del', deleted, run);
    if (inserted) run = this.story.change('w:ins', inserted, run);
    this.into.children.push(run);
  }
}
