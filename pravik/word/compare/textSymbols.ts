import { historyitem_type_SmartArt } from '../../common/base/codes/objectTypes.ts';
import {
  para_Bookmark,
  para_Comment,
  para_Drawing,
  para_End,
  para_EndnoteReference,
  para_FieldChar,
  para_FootnoteReference,
  para_Hyperlink,
  para_InlineLevelSdt,
  para_InstrText,
  para_Kept,
  para_Math,
  para_NewLine,
  para_RevisionMove,
} from '../../common/base/codes/paraItems.ts';
import { CBlipFill } from '../../common/format/fills/CBlipFill.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { SmartArt } from '../../common/smartart/SmartArt.ts';
import type { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import type { ParaComment } from '../annotations/ParaComment.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { ParaFieldChar, ParaInstrText } from '../fields/ParaFieldChar.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { type CRunKept, KeptPlace } from '../run/elements/CRunKept.ts';
import { noteOf } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';

/** Elements of a run beside each other. */
export interface Piece {
  readonly run: ParaRun;
  readonly from: number;
  readonly to: number;
}

/** What stands around a part of the text: a link or a content control. */
export interface Box {
  readonly item: CParagraphContentBase & { readonly Content: readonly CParagraphContentBase[] };
  readonly key: string;
}

/** What a comparison of texts takes for one thing: a word, a sign, a picture, a note, a field, an equation. */
export interface TextSymbol {
  readonly key: string;
  /** Where it stands; an equation stands in no run. */
  readonly pieces: readonly Piece[];
  readonly item: ParaMath | null;
  /** From the outermost in. */
  readonly boxes: readonly Box[];
  /** Where a field begins that ends in a later paragraph, or ends that began before: it can't be removed alone. */
  readonly isHalfField?: boolean;
  /** What an empty control says: no text that anybody has written. */
  readonly isPrompt?: boolean;
  /** The rest of a word of which somebody has added or removed a part. */
  readonly isContinued?: boolean;
  /** The code of a field whose value follows the text by itself. */
  readonly followingCode?: string;
}

/** How many elements of its paragraph it takes. */
export const lengthOf = ({ pieces, item }: TextSymbol): number =>
  pieces.reduce((sum, { from, to }) => sum + to - from, item ? 1 : 0);

/** Whether it has letters and no more: pictures, notes and fields are no text. */
export const isText = (symbol: TextSymbol): boolean => Array.from(symbol.key).length === lengthOf(symbol);

/** Names what a picture shows: files give names anew. */
export type NamePicture = (id: string) => string;

const isBox = (item: CParagraphContentBase): item is Box['item'] =>
  item.Type === para_Hyperlink || item.Type === para_InlineLevelSdt;

function keyOfBox(item: CParagraphContentBase): string {
  if (item.Type === para_Hyperlink) {
    const link = item as ParaHyperlink;
    return `link:${link.GetValue()}#${link.GetAnchor()}`;
  }
  const { Tag, Alias } = (item as CInlineLevelSdt).Pr;
  return `control:${Tag}:${Alias}`;
}

/** The picture that a drawing shows or is filled with, also before anybody has seen it. */
export function pictureOf({ GraphicObj: object }: ParaDrawing): string | null {
  const fill = object?.getBlipFill?.() ?? object?.spPr?.Fill?.fill;
  return fill instanceof CBlipFill ? (fill.RasterImageId ?? null) : null;
}

/** A box with a text is the same one whatever it says: its text is compared by itself, and may have changed its height. */
function keyOfDrawing(drawing: ParaDrawing, namePicture: NamePicture): string {
  const texts =
    drawing.Get_ObjectType() === historyitem_type_SmartArt
      ? (drawing.GraphicObj as SmartArt).getItemTexts()
      : drawing
          .GetAllDocContents()
          .map((content) => (isTrackedText(content) ? 'text' : content.GetText({ WithRemoved: true })));
  const picture = pictureOf(drawing);
  const size = [drawing.getXfrmExtX(), texts.length ? 0 : drawing.getXfrmExtY()].map((length) => length.toFixed(1));
  return `drawing:${drawing.Get_ObjectType()}:${size}:${picture ? namePicture(picture) : ''}:${texts.join('|')}`;
}

/** The text of a drawing that belongs to presentations can't hold tracked changes. */
const isTrackedText = ({ bPresentation }: CDocumentContentBase): boolean => !bPresentation;

/** The texts of notes and boxes in a symbol. Those of symbols with the same key are versions of each other. */
export function innerTextsOf({ pieces }: TextSymbol): CDocumentContentBase[] {
  const texts: CDocumentContentBase[] = [];
  for (const { run, from, to } of pieces)
    for (let at = from; at < to; at++) {
      const element = run.Content[at]!;
      const note = noteOf(element);
      if (note) texts.push(note);
      else if (element.Type === para_Drawing)
        texts.push(...(element as ParaDrawing).GetAllDocContents().filter(isTrackedText));
    }
  return texts;
}

function keyOf(element: CRunElementBase, namePicture: NamePicture): string {
  switch (element.Type) {
    case para_Drawing:
      return keyOfDrawing(element as ParaDrawing, namePicture);
    case para_FootnoteReference:
    case para_EndnoteReference:
      return `note:${element.Type}`;
    case para_InstrText:
      return String.fromCodePoint((element as ParaInstrText).Value);
    case para_Kept:
      return `kept:${(element as CRunKept).Source}`;
    case para_NewLine:
      return element.IsPageBreak() ? 'page' : element.IsLineBreak() ? 'line' : 'column';
  }
  const code = element.GetCodePoint();
  return code ? String.fromCodePoint(code) : `element:${element.Type}`;
}

/** Ideographs stand for a word each. */
const isIdeograph = (code: number): boolean => code >= 0x2e80 && (code < 0xac00 || code > 0xd7ff) && code !== 0xfeff;

const isLetter = (element: CRunElementBase): boolean =>
  element.IsText() && !element.IsPunctuation() && !isIdeograph(element.GetCodePoint());

/** What is no text: marks, and what is carried along between runs and paragraphs. */
const isPassed = (element: CRunElementBase): boolean =>
  element.Type === para_End ||
  element.Type === para_RevisionMove ||
  (element.Type === para_Kept && (element as CRunKept).Place !== KeptPlace.run);

/** One end of a comment or of a bookmark, and how many symbols stand before it. */
export interface MarkPlace {
  readonly mark: ParaComment | CParagraphBookmark;
  readonly isStart: boolean;
  readonly at: number;
}

/** What a paragraph says. */
export interface ReadText {
  readonly symbols: readonly TextSymbol[];
  readonly marks: readonly MarkPlace[];
}

interface OpenSymbol extends TextSymbol {
  key: string;
  followingCode?: string;
  readonly pieces: { run: ParaRun; from: number; to: number }[];
}

/** Of the fields that begin or end in a paragraph, but not both, what is there. */
function halvesOfFields(items: readonly CParagraphContentBase[]): ReadonlySet<CRunElementBase> {
  const open: CRunElementBase[] = [];
  const halves = new Set<CRunElementBase>();
  const read = (item: CParagraphContentBase): void => {
    if (isBox(item)) for (const inner of item.Content) read(inner);
    else if (item.IsRun())
      for (const element of (item as ParaRun).Content) {
        if (element.Type !== para_FieldChar) continue;
        if ((element as ParaFieldChar).IsBegin()) open.push(element);
        else if ((element as ParaFieldChar).IsEnd() && !open.pop()) halves.add(element);
      }
  };
  for (const item of items) read(item);
  for (const begin of open) halves.add(begin);
  return halves;
}

/** Whether a field that has been read up to its value tells something of the page that it stands on. */
function isFoundByPage(key: string, char: ParaFieldChar): boolean {
  const [, name] = /^field:\d+:\s*(\w+)/.exec(key.toLowerCase()) ?? [];
  return (
    name === 'page' || name === 'numpages' || (name === 'styleref' && char.GetParagraph()?.Parent?.IsHdrFtr() === true)
  );
}

/** Whether a field tells a total or a number that follows the text by itself. */
function repeatsText(char: ParaFieldChar): boolean {
  char.GetParagraph()?.readNewFields();
  const field = char.GetComplexField();
  return (field?.IsValid() && field.LogicDocument?.following?.repeatsText(field)) === true;
}

/** Reads the items of a paragraph as symbols: words, or single characters. */
export class SymbolReader {
  readonly symbols: TextSymbol[] = [];
  readonly marks: MarkPlace[] = [];
  private readonly isByWords: boolean;
  private readonly namePicture: NamePicture;
  private open: OpenSymbol | null = null;
  /** Marks that begin behind what has been read of a word: in it, if it goes on. */
  private startsBehind: number[] = [];
  /** How many fields have begun and not ended. */
  private fieldDepth = 0;
  private halves: ReadonlySet<CRunElementBase> = new Set();
  /** In the stored value of a field that each page finds out anew: it is no difference. */
  private isInPageValue = false;
  /** How deep the place is in the instruction of a field that ends in a later paragraph. */
  private instructionDepth = 0;

  constructor(isByWords: boolean, namePicture: NamePicture) {
    this.isByWords = isByWords;
    this.namePicture = namePicture;
  }

  read(items: readonly CParagraphContentBase[]): this {
    this.halves = halvesOfFields(items);
    this.readItems(items, []);
    this.instructionDepth = 0;
    this.close();
    return this;
  }

  private readItems(items: readonly CParagraphContentBase[], boxes: readonly Box[]): void {
    for (const item of items)
      if (item.IsRun()) this.readRun(item as ParaRun, boxes);
      else if (item.Type === para_Math) {
        this.close();
        const equation = item as ParaMath;
        const text = equation.Root.GetTextOfElement().GetText();
        this.symbols.push({ key: `equation:${text}`, pieces: [], item: equation, boxes });
      } else if (item.Type === para_Comment) this.addMark(item as ParaComment, (item as ParaComment).IsCommentStart());
      else if (item.Type === para_Bookmark)
        this.addMark(item as CParagraphBookmark, (item as CParagraphBookmark).IsStart());
      else if (isBox(item)) {
        this.close();
        const start = this.symbols.length;
        this.readItems(item.Content, [...boxes, { item, key: keyOfBox(item) }]);
        this.close();
        if (item.Type === para_InlineLevelSdt && (item as unknown as CInlineLevelSdt).IsPlaceHolder())
          this.joinPrompt(start);
      }
  }

  private addMark(mark: MarkPlace['mark'], isStart: boolean): void {
    if (this.open && isStart) this.startsBehind.push(this.marks.length);
    this.marks.push({ mark, isStart, at: this.symbols.length + (this.open && !isStart ? 1 : 0) });
  }

  /** What an empty control says comes and goes as a whole. */
  private joinPrompt(start: number): void {
    const parts = this.symbols.slice(start);
    if (!parts.length || parts.some(({ item }) => item)) return;
    const key = `prompt:${parts.map((part) => part.key).join('')}`;
    const pieces = parts.flatMap((part) => part.pieces);
    this.symbols.splice(start, parts.length, { key, pieces, item: null, boxes: parts[0]!.boxes, isPrompt: true });
    for (const [index, place] of this.marks.entries())
      if (place.at > start + 1) this.marks[index] = { ...place, at: start + 1 };
  }

  private readRun(run: ParaRun, boxes: readonly Box[]): void {
    for (let at = 0; at < run.Content.length; at++) {
      const element = run.Content[at]!;
      if (isPassed(element)) continue;
      if (element.Type === para_FieldChar) this.readFieldChar(element as ParaFieldChar, run, at, boxes);
      else if (this.fieldDepth > 0 || this.instructionDepth > 0)
        this.extend(run, at, this.isInPageValue ? '' : keyOf(element, this.namePicture));
      else if (this.isByWords && isLetter(element)) {
        const before = this.open?.pieces.at(-1)?.run;
        const isChanged = before !== undefined && before.GetReviewType() !== run.GetReviewType();
        if (isChanged) this.close();
        if (!this.open) this.begin(boxes, { isContinued: isChanged });
        this.extend(run, at, keyOf(element, this.namePicture));
      } else {
        this.close();
        this.begin(boxes);
        this.extend(run, at, keyOf(element, this.namePicture));
        this.close();
      }
    }
  }

  private readFieldChar(char: ParaFieldChar, run: ParaRun, at: number, boxes: readonly Box[]): void {
    if (this.instructionDepth > 0) {
      this.extend(run, at, `field:${char.CharType}:`);
      if (char.IsBegin()) this.instructionDepth++;
      else if (char.IsEnd() || this.instructionDepth === 1) this.instructionDepth--;
      this.close();
      return;
    }
    if (this.halves.has(char)) {
      this.close();
      this.begin(boxes, { isHalfField: true });
      this.extend(run, at, `field:${char.CharType}:`);
      if (char.IsBegin()) this.instructionDepth = 1;
      this.close();
      return;
    }
    if (char.IsBegin()) {
      if (this.fieldDepth === 0) {
        // A word that ends right before the field.
        this.close();
        this.begin(boxes);
      }
      this.fieldDepth++;
    } else if (this.fieldDepth === 0) return;
    if (this.fieldDepth === 1) {
      this.isInPageValue = char.IsSeparate() && isFoundByPage(this.open?.key ?? '', char);
      if (this.open && char.IsSeparate() && repeatsText(char)) this.open.followingCode = this.open.key;
    }
    this.extend(run, at, `field:${char.CharType}:`);
    if (char.IsEnd() && --this.fieldDepth === 0) this.close();
  }

  private begin(boxes: readonly Box[], more: Pick<OpenSymbol, 'isHalfField' | 'isContinued'> = {}): void {
    this.open = { key: '', pieces: [], item: null, boxes, ...more };
  }

  private extend(run: ParaRun, at: number, key: string): void {
    const { open } = this;
    if (!open) return;
    this.startsBehind = [];
    open.key += key;
    const last = open.pieces.at(-1);
    if (last?.run === run && last.to === at) last.to++;
    else open.pieces.push({ run, from: at, to: at + 1 });
  }

  private close(): void {
    if (this.fieldDepth > 0 || this.instructionDepth > 0) return;
    if (this.open?.pieces.length) this.symbols.push(this.open);
    this.open = null;
    for (const index of this.startsBehind) this.marks[index] = { ...this.marks[index]!, at: this.symbols.length };
    this.startsBehind = [];
  }
}

/** Whether a symbol is no more than a sign between words. */
export const isFiller = ({ key, item }: TextSymbol): boolean => !item && !/[\p{L}\p{N}]/u.test(key);
