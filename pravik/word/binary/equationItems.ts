/*
 * Reads and writes equations as nested items of the binary document. readEquations takes the item
 * found in a paragraph and passes each equation to readEquation, whose root is filled by
 * readArgumentInto; that calls readElement, which calls back for its arguments, so nesting is
 * followed as deep as it goes. writeEquation, writeArgumentItems and writeElement mirror this
 * path. Both directions take the layout of an element from its row in equationElements. An
 * equation can also carry a source text, which goes out as Original while the equation's bytes are
 * unchanged and as Former once they differ.
 */
import { c_oSerParType, c_oSerRevision, c_oSerRunType as R } from '../../common/base/codes/binary/documentBinary.ts';
import {
  c_oSer_OMathBottomNodesType as B,
  c_oSer_OMathContentType as C,
  c_oSer_OMathBottomNodesValType,
} from '../../common/base/codes/binary/documentEquations.ts';
import * as formatting from '../../common/base/codes/textFormatting.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { isSameBytes } from '../../common/base/memory/isSameBytes.ts';
import { items, properties } from '../../common/base/memory/itemFraming.ts';
import type { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { createMathElement } from '../math/characters/CMathText.ts';
import { CMPrp } from '../math/characters/CMPrp.ts';
import { CMathContent, type MathItem } from '../math/content/CMathContent.ts';
import type { CMathBase } from '../math/elements/CMathBase.ts';
import { CMathMatrix } from '../math/elements/matrices.ts';
import { ParaMath } from '../math/ParaMath.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { DocSaveParams } from './DocSaveParams.ts';
import { type Kind, kindByRecord, kindOf } from './equationElements.ts';
import { equationParagraph, runProperties } from './equationProperties.ts';
import { type ItemInput, type ItemOutput, within, withinUnlessEmpty } from './ItemList.ts';
import { readReview, reviewLevels, reviewWithin, writeReview } from './reviewItems.ts';
import { textItems } from './textItems.ts';

const { Val } = c_oSer_OMathBottomNodesValType;

/** The formatting of an element's signs, which may be a tracked change of the whole element. */
interface SignFormat {
  textPr: CTextPr;
  review?: ReviewInfo;
}

/**
 * Formatting can come plainly, in the form for drawings, or inside a tracked change. A change
 * holds its review data and an rPr item of its own, which the callback reads into the same textPr.
 */
function readSignFormat(input: ItemInput, length: number): SignFormat {
  const format: SignFormat = { textPr: new CTextPr() };
  items.read(input.stream, length, (item, size) => {
    if (item === R.rPr) textItems.read(input, size, format.textPr);
    else if (item === R.arPr && input.readDrawnText) format.textPr = input.readDrawnText();
    else if (item === R.ins || item === R.del) {
      format.review = readReview(input, size, (part, inside) => {
        if (part === c_oSerRevision.rPr) textItems.read(input, inside, format.textPr);
      });
      // Whether something was added or removed is told by the enclosing item, so the type is set
      // here from that item.
      format.review.setType(item === R.ins ? formatting.reviewtype_Add : formatting.reviewtype_Remove);
    }
  });
  return format;
}

/** Text in a drawing has its formatting under an item of its own. */
function writeTextFormat(out: ItemOutput, item: number, drawnItem: number, format: CTextPr): void {
  const { writeDrawnText } = out;
  // Is_Empty ends the callback before writeDrawnText is called, so an empty format writes nothing
  // and its item is dropped.
  if (writeDrawnText) withinUnlessEmpty(out, items, drawnItem, () => format.Is_Empty() || writeDrawnText(format));
  else withinUnlessEmpty(out, items, item, () => textItems.write(out, format));
}

function writeSignFormat(out: ItemOutput, element: CMathBase): void {
  // In a drawing only the formatting goes out, without the element's tracked change.
  if (out.writeDrawnText) {
    writeTextFormat(out, R.rPr, R.arPr, element.CtrPrp);
    return;
  }
  const write = (): void => textItems.write(out, element.CtrPrp);
  const { ReviewInfo: review } = element;
  const type = element.GetReviewType();
  // An unchanged element gets a plain rPr, even an empty one. A changed one gets Ins or Del around
  // both the review data and the rPr, the nesting that readSignFormat expects.
  if (!review || type === formatting.reviewtype_Common) within(out, items, R.rPr, write);
  else
    within(out, items, type === formatting.reviewtype_Add ? R.ins : R.del, () => {
      writeReview(out, review);
      within(out, items, c_oSerRevision.rPr, write);
    });
}

function readElement(input: ItemInput, length: number, kind: Kind): CMathBase {
  // Implied properties go in first so that the file can override them: a phantom has show true
  // until a Show item says 0.
  const found: Record<string, unknown> = { ...kind.implied };
  let format: SignFormat | undefined;
  const content: CMathContent[] = [];
  const rows: CMathContent[][] = [];
  const readArgument = (size: number): CMathContent => readArgumentInto(input, size, new CMathContent());
  items.read(input.stream, length, (item, size) => {
    if (item === kind.properties) {
      // The properties are gone through twice. The kind's list reads its own fields but not
      // CtrlPr, so the stream goes back to start for a second pass that picks out CtrlPr alone.
      const start = input.stream.cur;
      kind.list.read(input, size, found);
      input.stream.Seek2(start);
      items.read(input.stream, size, (part, inside) => {
        if (part === B.CtrlPr) format = readSignFormat(input, inside);
      });
    } else if (item === C.CtrlPr) format = readSignFormat(input, size);
    else if (item === C.Mr) {
      const row: CMathContent[] = [];
      items.read(input.stream, size, (part, inside) => {
        if (part === C.Element) row.push(readArgument(inside));
      });
      // A row without any Element is dropped.
      if (row.length) rows.push(row);
    } else if (kind.arguments.length === 0) {
      if (item === C.Element) content.push(readArgument(size));
    } else {
      // The record decides the place, so the order in the file does not matter here. A repeated
      // record replaces the earlier argument, and one that the kind does not name is skipped.
      const place = kind.arguments.find(([record]) => record === item);
      if (place) content[place[1]] = readArgument(size);
    }
  });
  // Closes gaps, so that the class gets an argument at each place. A radical with only an Element
  // has content[1] and receives an empty degree at 0.
  for (const [, place] of kind.arguments) content[place] ??= new CMathContent();
  // Only kinds with a varying number can get in here, since the loop above gives the others at
  // least one argument. They receive one empty argument, in a matrix as a single row with one
  // cell.
  if (!content.length && !rows.length) {
    if (kind.Class === CMathMatrix) rows.push([new CMathContent()]);
    else content.push(new CMathContent());
  }
  // The arguments that are there count, whatever the properties say.
  if (kind.arguments.length === 0) Object.assign(found, { column: content.length, row: rows.length || content.length });
  // The cells of a matrix are in rows, not in content, so the column number just taken from
  // content.length is cleared again.
  if (rows.length) Object.assign(found, { mrs: rows, column: undefined });
  const element = new kind.Class({ ...found, content, ctrPrp: format?.textPr ?? new CTextPr() });
  // Stays undefined for an element without a tracked change, which writeSignFormat takes as
  // unchanged.
  element.ReviewInfo = format?.review;
  return element;
}

function writeElement(out: ItemOutput, element: CMathBase): void {
  const { record, properties: propertyRecord, list, arguments: places } = kindOf(element);
  const writeArgument = (item: number, argument: CMathContent): void =>
    within(out, items, item, () => writeArgumentItems(out, argument));
  within(out, items, record, () => {
    within(out, items, propertyRecord, () => {
      list.write(out, element.getPropsForWrite());
      within(out, items, B.CtrlPr, () => writeSignFormat(out, element));
    });
    // A matrix nests its cells as Element items within one Mr per row. Other kinds with a varying
    // number write Content in order, and the rest follow the argument order of their row in kinds.
    if (element instanceof CMathMatrix)
      for (let row = 0; row < element.nRow; row++)
        within(out, items, C.Mr, () => {
          for (let column = 0; column < element.nCol; column++)
            writeArgument(C.Element, element.getContentElement(row, column));
        });
    else if (places.length === 0) for (const argument of element.Content) writeArgument(C.Element, argument);
    else for (const [item, index] of places) writeArgument(item, element.Content[index]!);
  });
}

/** What was done to a run stands around what it holds; one that was added may have been removed since. */
const runReviews = { Ins: C.Ins, Del: C.Del };

/**
 * Fills the run from its items, and calls itself for a tracked change, whose ContentRun holds the
 * items of the run once more.
 */
function readRunItems(input: ItemInput, length: number, run: ParaRun): void {
  const { stream } = input;
  // Text is split with Array.from, which goes by code points, so a letter that takes two UTF-16
  // units becomes one element instead of two broken halves.
  items.read(stream, length, (item, size) => {
    if (item === C.RPr) textItems.read(input, size, run.Pr);
    else if (item === C.ARPr && input.readDrawnText) run.Pr = input.readDrawnText();
    else if (item === C.MRPr) run.MathPrp = runProperties.read(input, size, new CMPrp());
    else if (item === C.MText)
      run.ConcatToContent(Array.from(stream.GetString2LE(size), (letter) => createMathElement(letter.codePointAt(0)!)));
    else if (item === C.Ins || item === C.Del) {
      // A change is gone through twice from start, first for its review data, then for ContentRun.
      // The outer change must be in run.ReviewInfo before the inner one is read, because
      // reviewWithin builds on what is already there.
      const start = stream.cur;
      run.ReviewInfo = reviewWithin(run.ReviewInfo, readReview(input, size), runReviews, item);
      stream.Seek2(start);
      items.read(stream, size, (part, inside) => {
        if (part === c_oSerRevision.ContentRun) readRunItems(input, inside, run);
      });
    }
  });
}

/**
 * A placeholder does not count as letters; otherwise it would be written as if it had been typed.
 */
const hasLetters = (run: ParaRun): boolean => run.Content.length > 0 && !run.IsPlaceholder();

function writeRun(out: ItemOutput, run: ParaRun): void {
  const write = (): void => {
    writeTextFormat(out, C.RPr, C.ARPr, run.Pr);
    withinUnlessEmpty(out, items, C.MRPr, () => runProperties.write(out, run.MathPrp));
    // A run that is written only for its formatting gets an empty text.
    const letters = hasLetters(run) ? run.Content.map((element) => element.GetCodePoint()) : [];
    items.text(out.memory, C.MText, String.fromCodePoint(...letters));
  };
  // Puts one change inside another, taking the levels in order, and writes the run itself when
  // none is left. Two levels give item, ContentRun, item, ContentRun and then the run; no level
  // gives the run alone.
  const writeWithin = ([level, ...further]: ReturnType<typeof reviewLevels>): void => {
    if (!level) write();
    else
      within(out, items, level.item, () => {
        writeReview(out, level.info);
        within(out, items, c_oSerRevision.ContentRun, () => writeWithin(further));
      });
  };
  writeWithin(reviewLevels(run.ReviewInfo, runReviews));
}

/**
 * Fills the argument it is given instead of making one, so the Root of a new equation is read in
 * the same way as a nested argument.
 */
function readArgumentInto(input: ItemInput, length: number, argument: CMathContent): CMathContent {
  const content: MathItem[] = [];
  items.read(input.stream, length, (item, size) => {
    if (item === C.ArgPr)
      items.read(input.stream, size, (part, inside) => {
        if (part !== B.ArgSz) return;
        properties.read(input.stream, inside, (value) => {
          if (value === Val) argument.SetArgSize(input.stream.GetLong());
        });
      });
    else if (item === C.MRun) {
      const run = argument.createMathRun();
      readRunItems(input, size, run);
      content.push(run);
    } else if (item === C.CtrlPr) argument.CtrPrp = readSignFormat(input, size).textPr;
    else {
      // Items that are no kind of element are passed over here, among them Original and Former,
      // which readEquation picks up itself.
      const found = kindByRecord.get(item);
      if (found) content.push(readElement(input, size, found));
    }
  });
  argument.Concat_ToEnd(content);
  return argument;
}

/** Writes an argument, or the whole of an equation, without the item that holds it. */
export function writeArgumentItems(out: ItemOutput, argument: CMathContent): void {
  // A size of 0 is not written, so a missing ArgPr means 0.
  const size = argument.GetArgSize();
  if (size)
    within(out, items, C.ArgPr, () => within(out, items, B.ArgSz, () => properties.long(out.memory, Val, size)));
  // What will be typed into an empty one looks as its run says.
  const isEmpty = argument.Content.every((item) => item.IsRun() && !hasLetters(item));
  // Finds a run only if the argument has neither letters nor elements, and then the first one with
  // formatting. Otherwise formatted is undefined, and the loop below skips runs without letters.
  const formatted = argument.Content.find((item) => isEmpty && item.IsRun() && !item.Pr.Is_Empty());
  for (const item of argument.Content) {
    if (!item.IsRun()) writeElement(out, item);
    else if (hasLetters(item) || item === formatted) within(out, items, C.MRun, () => writeRun(out, item));
  }
  withinUnlessEmpty(out, items, C.CtrlPr, () => writeTextFormat(out, R.rPr, R.arPr, argument.CtrPrp));
}

/** An equation as it would be written alone: the same bytes tell that nobody has changed it. */
function lookOf({ Root }: ParaMath): Uint8Array {
  // Fresh save parameters and no writeDrawnText keep the bytes independent of where the equation
  // is being saved. The source text is not among them, since writeEquation adds it outside
  // writeArgumentItems.
  const memory = new CMemory();
  writeArgumentItems({ memory, params: new DocSaveParams() }, Root);
  // Copies only the part of the buffer up to the position reached by writing.
  return memory.GetData().slice(0, memory.pos);
}

/** Reads an equation without the item that holds it. */
export function readEquation(input: ItemInput, length: number): ParaMath {
  const { stream } = input;
  const equation = new ParaMath();
  const start = stream.cur;
  readArgumentInto(input, length, equation.Root);
  // Has to come before lookOf: the look must describe the corrected equation, or the correction
  // itself could later pass for a change.
  equation.Root.Correct_Content(true);
  stream.Seek2(start);
  items.read(stream, length, (item, size) => {
    if (item !== C.Original && item !== C.Former) return;
    // A Former source gets an empty look, which differs from that of an equation that writes any
    // bytes, so it goes out as Former again.
    const look = item === C.Original ? lookOf(equation) : new Uint8Array();
    equation.original = { source: stream.GetString2LE(size), look };
  });
  return equation;
}

/** Reads an equation, or several that stand on lines of their own, with text between them. */
export function readEquations(
  input: ItemInput,
  item: number,
  length: number,
  take: (item: CParagraphContentBase) => void,
  readRun: (length: number) => CParagraphContentBase,
): void {
  if (item === c_oSerParType.OMath) {
    const equation = readEquation(input, length);
    // Lets writeEquation put it back as a bare OMath as long as it has no alignment.
    equation.isLoneInLine = true;
    take(equation);
    return;
  }
  // Filled by OMathParaPr and copied to the equations read after it, so the alignment has to
  // precede them, as writeEquation arranges.
  const own: { Jc?: number | undefined } = {};
  items.read(input.stream, length, (part, size) => {
    if (part === C.OMathParaPr) equationParagraph.read(input, size, own);
    else if (part === C.Run) take(readRun(size));
    else if (part === C.OMath) {
      const equation = readEquation(input, size);
      equation.Jc = own.Jc;
      take(equation);
    }
  });
}

/** An equation that stands alone has an alignment of its own. */
export function writeEquation(out: ItemOutput, equation: ParaMath): void {
  const write = (): void => {
    const { original, Root } = equation;
    // Without hasKeptParts the source is left out in both forms.
    const source = out.params.hasKeptParts ? original?.source : undefined;
    // A change is found by writing the equation anew and comparing bytes, so an edit that was
    // undone counts as none.
    const isChanged = source !== undefined && !isSameBytes(lookOf(equation), original!.look);
    if (source !== undefined && !isChanged) items.text(out.memory, C.Original, source);
    writeArgumentItems(out, Root);
    if (isChanged) items.text(out.memory, C.Former, source);
  };
  const isInLine = equation.IsInlineMode() || (equation.isLoneInLine && equation.Jc === undefined);
  if (isInLine) within(out, items, c_oSerParType.OMath, write);
  else
    within(out, items, c_oSerParType.OMathPara, () => {
      withinUnlessEmpty(out, items, C.OMathParaPr, () => equationParagraph.write(out, equation));
      within(out, items, C.OMath, write);
    });
}
