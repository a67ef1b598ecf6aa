/*
 * Describes what a text may hold as tables of fields, each of which can write its element to the
 * binary and read it back. Control runs down from blocks to paragraphs and tables, through
 * paragraphContent to runs and runContent, and back up to blocks within cells. As these tables
 * refer to each other in circles, content is often given as a function, called only when all of
 * them exist. What has no item of its own is written as its contents or as marking letters, and
 * the flows put such surroundings back after reading. While removed text is read, a flag on the
 * input chooses the names of elements.
 */
import {
  c_oSerBookmark,
  c_oSerBreak,
  c_oSerCommentsType,
  c_oSerNotes,
  c_oSerPTab,
  c_oSerRevision,
  c_oSerSym,
  DisplacedByCustomXml,
  EditorGroup,
  c_oSer_HyperlinkType as Link,
  c_oSerMoveRange as Move,
  c_oSerParType as P,
  c_oSerPermission as Permission,
  PTabAlignment,
  PTabRelativeTo,
  c_oSerRunType as R,
  c_oSer_FldSimpleType as Simple,
} from '#pravik/common/base/codes/binary/documentBinary.ts';
import { c_oSerDocTableType as D } from '#pravik/common/base/codes/binary/documentProperties.ts';
import {
  break_Clear_All,
  break_Clear_Left,
  break_Clear_None,
  break_Clear_Right,
  break_Column,
  break_Line,
  break_Page,
} from '#pravik/common/base/codes/paraItems.ts';
import { closeItem, items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, content, type Field, Flow, group, List, mark, value, wrapped } from '../../binary/List.ts';
import type { Encoder } from '../../binary/state.ts';
import { choice, hexLong, long, onOff, type Scalar, text, twips } from '../../xml/scalars.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { usualFormula } from '../newFields.ts';
import type { DocumentDecoder, DocumentEncoder } from '../state.ts';
import { nameSigns } from '../symbolField.ts';
import { putAround, remember, shellOf } from './around.ts';
import { control } from './controls.ts';
import { endOfDirection, joinDirections, startOfDirection } from './directions.ts';
import { drawingFields } from './drawings.ts';
import { embeddedObjects } from './embeddedObjects.ts';
import { equation, equationParagraph } from './equations.ts';
import { fieldCharacter, privateData } from './fields.ts';
import { paragraphProperties, tabLeaders } from './paragraph.ts';
import { Authored, anonymous, revision } from './revisions.ts';
import { cellProperties, rowProperties, rowTableProperties, tableProperties } from './tableFormat.ts';
import { textProperties } from './text.ts';
import { withTextAround } from './textInEquations.ts';

// What stands in a text: blocks, paragraph content and run content, with what each of them holds.

const displaced = choice(DisplacedByCustomXml);

// Runs.

/** Blanks at the ends of a text count only where it says so. */
const letters = (
  item: number,
  name: string,
  deletedName: string,
  usual: (text: string) => string = (text) => text,
): Field => ({
  items: [item],
  elements: [name, deletedName],
  // The usual form is applied after the blanks are cut and before the text is shortened; a text
  // that ends up empty writes no item at all.
  encode(out: DocumentEncoder, framing, from) {
    const isWhole = from.get('xml:space') === 'preserve';
    // Only blanks, tabs and line ends are cut, so that a no-break space at an end survives even
    // without "preserve".
    const letters = out.shorten(usual(isWhole ? from.text : from.text.replace(/^[ \t\n\r]+|[ \t\n\r]+$/g, '')));
    if (letters) framing.text(out.memory, item, letters);
  },
  // The name depends on isInDeletion, which the field for w:del sets around its contents.
  decode(input: DocumentDecoder, _item, length, into) {
    const child = new XmlElement(input.isInDeletion ? deletedName : name);
    child.text = input.stream.GetString2LE(length);
    // Without this attribute the blanks at the ends would be lost when the file is read again.
    if (/^\s|\s$/.test(child.text)) child.set('xml:space', 'preserve');
    into.add(child);
  },
});

const breakKinds: Scalar = {
  ...choice({ textWrapping: break_Line, page: break_Page, column: break_Column }),
  absent: break_Line,
};
const breakClears = {
  none: break_Clear_None,
  all: break_Clear_All,
  left: break_Clear_Left,
  right: break_Clear_Right,
};

/**
 * Both elements are read as a break, but w:br alone is saved.
 */
const lineBreak: Field = {
  items: [R.Break],
  elements: ['w:br', 'w:cr'],
  encode({ memory }, framing, from) {
    const opened = framing.open(memory, R.Break);
    items.byte(memory, c_oSerBreak.Type, breakKinds.encode(from.get('w:type') ?? 'textWrapping') as number);
    // An unknown or missing value gives undefined, and then the item is left out; the type, by
    // contrast, is written even for a plain line break.
    const clear = choice(breakClears).encode(from.get('w:clear') ?? '') as number | undefined;
    if (clear !== undefined) items.byte(memory, c_oSerBreak.Clear, clear);
    closeItem(memory, opened);
  },
  decode({ stream }, _item, length, into) {
    const child = into.add(new XmlElement('w:br'));
    items.read(stream, length, (part) => {
      // Both parts are single bytes, so one read before the test fits either and keeps the stream
      // in step.
      const number = stream.GetUChar();
      // A break of a line is what w:br means without a type, so none is set for it.
      if (part === c_oSerBreak.Type && number !== break_Line) child.set('w:type', String(breakKinds.decode(number)));
      else if (part === c_oSerBreak.Clear) child.set('w:clear', choice(breakClears).decode(number) ?? 'none');
    });
  },
};

/** A page number is saved as a field, within its run: many programs show nothing for the older element. */
const pageNumber: Field = {
  ...mark('w:pgNum', R.PageNum),
  // Writes five elements into the run: begin, instruction, separator, a shown text and end. The
  // "1" is only what programs show until they work out the field. In removed text the instruction
  // and the shown text need their names for deletions.
  decode({ isInDeletion }: DocumentDecoder, _item, _length, into) {
    const character = (kind: string): XmlElement => xml('w:fldChar', { 'w:fldCharType': kind });
    into.add(character('begin'));
    into.add(xml(isInDeletion ? 'w:delInstrText' : 'w:instrText', {}, 'PAGE'));
    into.add(character('separate'));
    into.add(xml(isInDeletion ? 'w:delText' : 'w:t', {}, '1'));
    into.add(character('end'));
  },
};

/**
 * The file has the code of a sign in hexadecimal digits, the binary as a number: "F0B7" is 61623.
 */
const symbolCode: Scalar<number> = {
  width: 'long',
  // Zero and unreadable digits both give undefined, so that no sign without a code is written.
  encode: (digits) => Number.parseInt(digits, 16) || undefined,
  decode: (code) => code.toString(16).toUpperCase().padStart(4, '0'),
};

const noteReference = new List(items, [
  attribute('w:customMarkFollows', c_oSerNotes.RefCustomMarkFollows, onOff),
  attribute('w:id', c_oSerNotes.RefId, long),
]);

/** Elements that stand around others without a meaning of their own here: what they hold stands in their place. */
const transparent = (names: readonly string[], inside: () => List): Field => ({
  items: [],
  elements: names,
  // Children are written straight into the surrounding flow. Of the elements named here, only
  // custom XML and smart tags are remembered for the way back; others, such as a tracked change
  // around whole blocks, leave no trace of themselves.
  encode(out, _framing, from) {
    // The position in the memory tells two neighbours with equal attributes apart, which putAround
    // would otherwise join into one.
    const shell = /^w:(customXml|smartTag)$/.test(from.name) ? shellOf(from, out.memory.pos) : undefined;
    for (const child of from.children) {
      // The properties of the element belong to its shell and are no content.
      if (shell?.children.includes(child)) continue;
      // This must come before the child is written, because the child's formatting carries the
      // memory of the shell into the binary.
      if (shell) remember(child, shell);
      inside().encodeChild(out, child);
    }
  },
  // There is no item that could lead here; the flows restore these elements by putAround.
  decode: () => undefined,
});

/**
 * Instructions of fields pass through usualFormula on the way in, so that "=sum A1:A3" is written
 * as "=sum(A1:A3)".
 */
export const runContent: Flow = new Flow([
  letters(R.Text, 'w:t', 'w:delText'),
  letters(R.InstrText, 'w:instrText', 'w:delInstrText', usualFormula),
  mark('w:tab', R.Tab),
  lineBreak,
  mark('w:noBreakHyphen', R.NoBreakHyphen),
  mark('w:softHyphen', R.SoftHyphen),
  group(
    'w:sym',
    R.Sym,
    new List(items, [attribute('w:font', c_oSerSym.Font, text), attribute('w:char', c_oSerSym.Char, symbolCode)]),
  ),
  group(
    'w:ptab',
    R.PTab,
    new List(items, [
      attribute('w:relativeTo', c_oSerPTab.RelativeTo, choice(PTabRelativeTo)),
      attribute('w:alignment', c_oSerPTab.Alignment, choice(PTabAlignment)),
      attribute('w:leader', c_oSerPTab.Leader, tabLeaders),
    ]),
  ),
  pageNumber,
  group('w:fldChar', R.FldChar, fieldCharacter),
  group('w:footnoteReference', R.FootnoteReference, noteReference),
  mark('w:footnoteRef', R.FootnoteRef),
  group('w:endnoteReference', R.EndnoteReference, noteReference),
  mark('w:endnoteRef', R.EndnoteRef),
  mark('w:separator', R.Separator),
  mark('w:continuationSeparator', R.ContinuationSeparator),
  mark('w:annotationRef', R.AnnotationRef),
  value('w:commentReference', R.CommentReference, long, 'w:id'),
  ...drawingFields,
  embeddedObjects,
]);

/** Letters with their reading above them are runs of their own, which take the look of the one around them where it changed. */
class RunList extends List {
  /**
   * The whole run has to be read first: naming signs needs the font from its w:rPr, and a ruby may
   * take its look from there.
   */
  override decode(input: DocumentDecoder, length: number, into: XmlElement): void {
    super.decode(input, length, into);
    nameSigns(into);
    for (const ruby of into.children) {
      if (ruby.name !== 'w:ruby' || ruby.get('look') !== 'run') continue;
      // Names and values alternate in the array of attributes, so two entries go. The attribute is
      // a note between reading steps and must not reach the file.
      ruby.attributes.splice(ruby.attributes.indexOf('look'), 2);
      // The base runs get the very same w:rPr element as the run around them, not copies: whoever
      // changes one later changes all of them.
      const look = into.children.filter(({ name }) => name === 'w:rPr');
      // Formatting that a base run had of its own is replaced, not merged.
      for (const base of ruby.child('w:rubyBase')?.all('w:r') ?? [])
        base.children = [...look, ...base.children.filter(({ name }) => name !== 'w:rPr')];
    }
  }
}

/**
 * Also handed to the paragraphs of equations, so a change here reaches runs there too.
 */
const run = new RunList(items, [group('w:rPr', R.rPr, textProperties), content(R.Content, runContent)]);
const runField = group('w:r', P.Run, run);

// Marks that stand between runs, and between paragraphs too.

const columnRange = (first: number, last: number): Field[] => [
  attribute('w:colFirst', first, long),
  attribute('w:colLast', last, long),
];

/**
 * Serves start and end alike; an attribute that an element lacks, such as the name at an end, is
 * no obstacle.
 */
const bookmark = new List(items, [
  attribute('w:id', c_oSerBookmark.BookmarkId, text),
  attribute('w:name', c_oSerBookmark.BookmarkName, text),
  ...columnRange(c_oSerBookmark.ColFirst, c_oSerBookmark.ColLast),
  attribute('w:displacedByCustomXml', c_oSerBookmark.DisplacedByCustomXml, displaced),
]);

const permission = new List(items, [
  attribute('w:id', Permission.Id, text),
  attribute('w:displacedByCustomXml', Permission.DisplacedByCustomXml, displaced),
  attribute('w:edGrp', Permission.EdGroup, choice(EditorGroup)),
  attribute('w:ed', Permission.Ed, text),
  ...columnRange(Permission.ColFirst, Permission.ColLast),
]);

/**
 * An end is tied to its start by the id; name, author and date stand at the start alone.
 */
const moveEnd = new List(items, [attribute('w:id', Move.Id, long), ...columnRange(Move.ColFirst, Move.ColLast)]);
const moveStart = new Authored(items, [
  attribute('w:id', Move.Id, long),
  attribute('w:name', Move.Name, text),
  attribute('w:author', Move.Author, text),
  attribute('w:date', Move.Date, text),
  attribute('w15:userId', Move.UserId, text),
  ...columnRange(Move.ColFirst, Move.ColLast),
]);

const commentMark = new List(items, [attribute('w:id', c_oSerCommentsType.Id, long)]);

/**
 * Used in three places: within paragraphs, between blocks, and between rows or cells, where an
 * item of their own wraps them.
 */
const marks: readonly Field[] = [
  group('w:bookmarkStart', P.BookmarkStart, bookmark),
  group('w:bookmarkEnd', P.BookmarkEnd, bookmark),
  group('w:commentRangeStart', P.CommentStart, commentMark),
  group('w:commentRangeEnd', P.CommentEnd, commentMark),
  group('w:permStart', P.PermStart, permission),
  group('w:permEnd', P.PermEnd, permission),
  group('w:moveFromRangeStart', P.MoveFromRangeStart, moveStart),
  group('w:moveFromRangeEnd', P.MoveFromRangeEnd, moveEnd),
  group('w:moveToRangeStart', P.MoveToRangeStart, moveStart),
  group('w:moveToRangeEnd', P.MoveToRangeEnd, moveEnd),
];

// Paragraph content.

const hyperlink = new List(items, [
  {
    items: [Link.Link],
    // The binary holds the target itself, not the id of the relation, which means nothing outside
    // the part. A link without a relation, such as one to an anchor, writes no target and keeps
    // its other attributes.
    encode(out, framing, from) {
      const id = from.get('r:id');
      const target = id === undefined ? undefined : out.part.target(id);
      if (target !== undefined) framing.text(out.memory, Link.Link, target);
    },
    // A new relation is made for the target in the part that is being written; an empty target
    // gets none.
    decode(input, _item, length, into) {
      const target = input.stream.GetString2LE(length);
      if (target) into.set('r:id', input.part.link(target));
    },
  },
  attribute('w:tgtFrame', Link.TgtFrame, text),
  attribute('w:tooltip', Link.Tooltip, text),
  attribute('w:docLocation', Link.DocLocation, text),
  attribute('w:history', Link.History, onOff),
  attribute('w:anchor', Link.Anchor, text),
  content(Link.Content, () => paragraphContent),
]);

/**
 * The instruction is an attribute here, so it does not pass through usualFormula as the
 * instruction texts in runs do.
 */
const simpleField = new List(items, [
  attribute('w:instr', Simple.Instr, text),
  attribute('w:fldLock', Simple.Lock, onOff),
  attribute('w:dirty', Simple.Dirty, onOff),
  privateData,
  content(Simple.Content, () => paragraphContent),
]);

/** Text that a tracked change removed has elements of its own in a file. */
const deletion = (field: Field): Field => ({
  ...field,
  decode(input: DocumentDecoder, item, length, into) {
    // The former value is put back afterwards rather than false, so that a deletion within another
    // does not end the outer one early.
    const wasInDeletion = input.isInDeletion;
    input.isInDeletion = true;
    field.decode(input, item, length, into);
    input.isInDeletion = wasInDeletion;
  },
});

/**
 * One description for insertions, deletions and both sides of a move; what sets them apart is the
 * item around it and, for w:del, the flag.
 */
const tracked = revision(content(c_oSerRevision.Content, () => paragraphContent));

const directed: Field = {
  items: [],
  elements: ['w:dir', 'w:bdo'],
  // The binary has no item for a stretch of text with a direction: a letter before it and one
  // after it mark where it begins and ends.
  encode(out, _framing, from) {
    // A letter cannot stand in a paragraph by itself, so each gets a run with content and text
    // around it. The items must be closed from the inside out.
    const character = (letter: string): void => {
      const opened = items.open(out.memory, P.Run);
      const inner = items.open(out.memory, R.Content);
      items.text(out.memory, R.Text, letter);
      closeItem(out.memory, inner);
      closeItem(out.memory, opened);
    };
    character(startOfDirection(from));
    for (const child of from.children) paragraphContent.encodeChild(out, child);
    character(endOfDirection);
  },
  // Nothing to read here: TextFlow finds the letters among the runs and makes the elements again.
  decode: () => undefined,
};

class SurroundedFlow extends Flow {
  override decode(input: DocumentDecoder, length: number, into: XmlElement): void {
    // Neighbours can be compared only when all children are there, so the surroundings are put
    // back after the reading and not during it.
    super.decode(input, length, into);
    into.children = putAround(into.children);
  }
}

class TextFlow extends Flow {
  override decode(input: DocumentDecoder, length: number, into: XmlElement): void {
    super.decode(input, length, into);
    // Directions are joined first, and putAround then works on the result.
    into.children = putAround(joinDirections(into.children));
  }
}

/**
 * A function of its own, since paragraphContent is still being built when the equations below
 * receive it.
 */
const encodeInText = (out: Encoder, child: XmlElement): void => paragraphContent.encodeChild(out, child);

/**
 * Only w:del is wrapped in deletion: the other tracked changes keep the usual names of their
 * texts. Equations may have text among them, for which they get the way back into this flow.
 */
export const paragraphContent: Flow = new TextFlow([
  runField,
  group('w:hyperlink', P.Hyperlink, hyperlink),
  group('w:fldSimple', P.FldSimple, simpleField),
  group(
    'w:sdt',
    P.Sdt,
    control(() => paragraphContent),
  ),
  ...marks,
  group('w:ins', P.Ins, tracked),
  deletion(group('w:del', P.Del, tracked)),
  group('w:moveTo', P.MoveTo, tracked),
  group('w:moveFrom', P.MoveFrom, tracked),
  withTextAround(group('m:oMathPara', P.OMathPara, equationParagraph(run)), encodeInText),
  withTextAround(group('m:oMath', P.OMath, equation), encodeInText),
  directed,
  transparent(['w:smartTag', 'w:customXml'], () => paragraphContent),
]);

const paragraph = new List(items, [
  attribute('w14:paraId', P.ParaID, hexLong),
  attribute('w14:textId', P.TextID, hexLong),
  group('w:pPr', P.pPr, paragraphProperties),
  content(P.Content, paragraphContent),
]);

// Tables.

const gridColumn = value('w:gridCol', D.tblGrid_ItemTwips, { ...twips, absent: 0 } as Scalar, 'w:w');
/**
 * The columns as they were before a tracked change. It has no field for a change itself, so that
 * grids do not nest any further.
 */
const gridBefore = new List(properties, [gridColumn], true);
const grid = new List(properties, [
  gridColumn,
  group('w:tblGridChange', D.tblGridChange, anonymous(group('w:tblGrid', c_oSerRevision.tblGridChange, gridBefore))),
]);

/** Marks between rows or cells stand in items of their own, so that they are not taken for rows. */
const marksBetween = wrapped(D.Marks, new List(items, marks, true));

/**
 * Here the circle closes: a cell holds blocks again, tables among them, and so tables may nest.
 */
const cell = new List(items, [group('w:tcPr', D.Cell_Pr, cellProperties), content(D.Cell_Content, () => blocks)]);

/**
 * Controls and custom XML may stand around cells and hold cells in turn, hence the references to
 * this flow itself.
 */
const cells: Flow = new SurroundedFlow([
  group('w:tc', D.Cell, cell),
  group(
    'w:sdt',
    D.Sdt,
    control(() => cells),
  ),
  marksBetween,
  transparent(['w:customXml'], () => cells),
]);

/**
 * Exceptions from the table's properties stand beside those of the row, each in an item of its
 * own.
 */
const row = new List(items, [
  group('w:tblPrEx', D.Row_TablePr, rowTableProperties),
  group('w:trPr', D.Row_Pr, rowProperties),
  content(D.Row_Content, cells),
]);

/**
 * Built like the flow of cells, one level higher: what a control or custom XML holds here are
 * rows.
 */
const rows: Flow = new SurroundedFlow([
  group('w:tr', D.Row, row),
  group(
    'w:sdt',
    D.Sdt,
    control(() => rows),
  ),
  marksBetween,
  transparent(['w:customXml'], () => rows),
]);

const table = new List(items, [
  group('w:tblPr', D.tblPr, tableProperties),
  group('w:tblGrid', D.tblGrid, grid),
  content(D.Content, rows),
]);

const insertedFile: Field = {
  items: [],
  elements: ['w:altChunk'],
  // The text of the other file is written right here, in the place of the element, so nothing in
  // the binary tells it from the blocks around it.
  encode(out, _framing, from) {
    // Keeps whether the file could be read; an element without a relation asks for the empty id.
    from.isTaken = (out as DocumentEncoder).writeInserted(from.get('r:id') ?? '');
  },
  // As the inserted text has become usual blocks, no item ever leads back to this element.
  decode() {},
};

/** Block content: of the document, a cell, a header, a note, a text box. */
export const blocks: Flow = new SurroundedFlow([
  group('w:p', P.Par, paragraph),
  group('w:tbl', P.Table, table),
  group(
    'w:sdt',
    P.Sdt,
    control(() => blocks),
  ),
  ...marks,
  insertedFile,
  transparent(['w:customXml', 'w:ins', 'w:del', 'w:moveTo', 'w:moveFrom'], () => blocks),
]);
