/*
 * Joins consecutive runs that carry the same tracked change and hands each finished stretch to the
 * RevisionsManager as one CRevisionsChange. Two gatherers work side by side on the same runs: one
 * for added or removed content, the other for changed text formatting. A run that does not
 * continue a stretch flushes it, so runs must come in text order, and after the last run both
 * flush methods must be called or the final stretch is lost. Move marks are registered at once,
 * while the change of a section is built and returned without being registered.
 */
import {
  historyitem_type_Chart,
  historyitem_type_ChartSpace,
  historyitem_type_Image,
  historyitem_type_ImageShape,
  historyitem_type_OleObject,
} from '../../common/base/codes/objectTypes.ts';
import {
  c_oKweRevisionsMove,
  c_oKweRevisionsChangeType as kinds,
  c_oKweRevisionsObjectType as objects,
  reviewtype_Add,
  reviewtype_Remove,
} from '../../common/base/codes/textFormatting.ts';
import { isSamePerson, type ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { SectPr } from '../sections/SectPr.ts';
import { CRevisionsChange } from './CRevisionsChange.ts';
import type { MoveMark, RevisionsManager } from './reviewServices.ts';

/**
 * What both gatherers have in common. The author and the time are those of the first run of a
 * stretch, while EndPos moves on with each run that joins it.
 */
interface Gathered {
  StartPos: CParagraphContentPos | null;
  EndPos: CParagraphContentPos | null;
  UserId: string;
  UserName: string;
  DateTime: number;
}

const nothing = (): Gathered => ({ StartPos: null, EndPos: null, UserId: '', UserName: '', DateTime: 0 });

const kindsOfDrawings: Readonly<Record<number, number>> = {
  [historyitem_type_Chart]: objects.Chart,
  [historyitem_type_ChartSpace]: objects.Chart,
  [historyitem_type_ImageShape]: objects.Image,
  [historyitem_type_Image]: objects.Image,
  [historyitem_type_OleObject]: objects.Image,
};

/** Turns what is tracked in one paragraph into its list of changes. Neighbouring runs of one change make one entry. */
export class CParagraphRevisionsChangesChecker {
  readonly Paragraph: Paragraph;
  readonly ParaId: string;
  readonly RevisionsManager: RevisionsManager;
  /**
   * Strings in Value are text and numbers are object codes, in the order of the content: "ab", an
   * image and "cd" give ['ab', objects.Image, 'cd']. A ChangeType of null means that nothing is
   * being gathered.
   */
  private AddRemove = {
    ...nothing(),
    ChangeType: null as number | null,
    MoveType: c_oKweRevisionsMove.NoMove as number,
    Value: [] as (string | number)[],
  };
  private TextPr = { ...nothing(), Pr: null as CTextPr | null };

  constructor(paragraph: Paragraph, manager: RevisionsManager) {
    this.Paragraph = paragraph;
    this.ParaId = paragraph.GetId();
    this.RevisionsManager = manager;
  }

  /** Takes the next run of the paragraph. */
  handleRun(run: ParaRun, start: CParagraphContentPos, end: CParagraphContentPos): void {
    this.handleAddRemove(run, start, end);
    this.handleTextPr(run, start, end);
  }

  /** The mark of the paragraph can have a change of its formatting, too. */
  handleTextPr(run: ParaRun, start: CParagraphContentPos, end: CParagraphContentPos): void {
    const { PrChange, ReviewInfo: info } = run.Pr;
    // This has to be worked out before the flush below, which empties the very fields that are
    // compared here.
    const isGoingOn = this.TextPr.Pr && PrChange?.Is_Equal(this.TextPr.Pr) && info && isSamePerson(info, this.TextPr);
    if (!isGoingOn) this.FlushTextPrChange();
    // A run without a formatting change, or without review information for it, ends the stretch
    // before it and starts none.
    if (!PrChange || !info) return;
    if (!isGoingOn) Object.assign(this.TextPr, { Pr: PrChange, StartPos: start, ...authorOf(info) });
    this.TextPr.EndPos = end;
  }

  private handleAddRemove(run: ParaRun, start: CParagraphContentPos, end: CParagraphContentPos): void {
    // This reference stays good across the flush below because FlushAddRemoveChange empties the
    // object in place. If it put a new object there instead, the rest of this method would write
    // to the old one.
    const { AddRemove } = this;
    const type = run.GetReviewType();
    const info = run.GetReviewInfo();
    const isChange = (type === reviewtype_Add || type === reviewtype_Remove) && info !== undefined;
    // Text that was moved and text that was merely added are kept apart even when the person is
    // the same, because an entry has a single move type.
    const isGoingOn =
      isChange &&
      AddRemove.ChangeType === type &&
      isSamePerson(info, AddRemove) &&
      AddRemove.MoveType === info.GetMoveType();
    if (!isGoingOn) this.FlushAddRemoveChange();
    if (!isChange) return;
    if (!isGoingOn)
      Object.assign(AddRemove, { ChangeType: type, MoveType: info.GetMoveType(), StartPos: start, ...authorOf(info) });
    AddRemove.EndPos = end;
    if (run.IsMathRun()) {
      // An equation can consist of many runs, so math runs that follow each other leave one code
      // and not one for each run.
      if (AddRemove.Value.at(-1) !== objects.MathEquation) AddRemove.Value.push(objects.MathEquation);
      return;
    }
    for (const element of run.Content) {
      if (element.IsDrawing()) this.Add_Drawing(element as ParaDrawing);
      else if (element.IsText() || element.IsSpace()) this.addText(String.fromCodePoint(element.GetCodePoint()));
      // What a tab or a line break parts are two words.
      else if ((element.IsTab() || element.IsBreak()) && typeof AddRemove.Value.at(-1) === 'string') this.addText(' ');
    }
  }

  /**
   * Lengthens the last string, also across runs: "ab" and "cd" in two runs of one change give
   * ['abcd']. After an object code a new string begins.
   */
  private addText(text: string): void {
    const { Value } = this.AddRemove;
    const last = Value.length - 1;
    if (typeof Value[last] === 'string') Value[last] += text;
    else Value.push(text);
  }

  /**
   * A drawing whose type is not in the table is listed as a shape, and without a drawing nothing
   * is added.
   */
  Add_Drawing(drawing?: ParaDrawing | null): void {
    if (drawing) this.AddRemove.Value.push(kindsOfDrawings[drawing.Get_ObjectType() ?? 0] ?? objects.Shape);
  }

  FlushAddRemoveChange(): void {
    const { AddRemove } = this;
    if (AddRemove.ChangeType === null) return;
    const type = AddRemove.ChangeType === reviewtype_Add ? kinds.TextAdd : kinds.TextRem;
    // The manager gets the change inside add, so the move type is still NoMove at that moment and
    // is set on the returned object afterwards.
    this.add(type, AddRemove.Value, AddRemove).SetMoveType(AddRemove.MoveType);
    // Value needs a new array, since the change just made holds the old one. MoveType may stay as
    // it was, because the next stretch sets it when it starts.
    Object.assign(AddRemove, { ...nothing(), ChangeType: null, Value: [] });
  }

  FlushTextPrChange(): void {
    if (!this.TextPr.Pr) return;
    this.add(kinds.TextPr, this.TextPr.Pr, this.TextPr);
    this.TextPr = { ...nothing(), Pr: null };
  }

  /**
   * The mark takes up no text, so it begins and ends at one position. Text gathered so far is not
   * flushed here; a caller who wants it handed over before the mark must flush first.
   */
  AddReviewMoveMark(mark: MoveMark, position: CParagraphContentPos): void {
    this.RevisionsManager.RegisterMoveMark(mark);
    this.add(kinds.MoveMark, mark, { ...authorOf(mark.GetReviewInfo()), StartPos: position, EndPos: position });
  }

  add(type: number, value: unknown, { StartPos, EndPos, UserId, UserName, DateTime }: Gathered): CRevisionsChange {
    const change = new CRevisionsChange();
    Object.assign(change, { StartPos, EndPos, UserId, UserName, DateTime });
    change.SetType(type);
    change.SetValue(value);
    change.SetElement(this.Paragraph);
    this.RevisionsManager.AddChange(this.ParaId, change);
    return change;
  }
}

/** The change of the page setup of a section, with the paragraph that ends it. */
export function changeOfSection(
  paragraph: Paragraph,
  { PrChange: before }: SectPr,
  change: CRevisionsChange = new CRevisionsChange(),
): CRevisionsChange {
  // Without review information the author and time already in the given change are left alone.
  if (before?.ReviewInfo) Object.assign(change, authorOf(before.ReviewInfo));
  change.SetType(kinds.SectionPr);
  change.SetValue(before);
  change.SetElement(paragraph);
  change.put_StartPos(paragraph.Get_EndPos(false));
  change.put_EndPos(paragraph.Get_EndPos(true));
  return change;
}

/**
 * Leaves out the positions, so that spreading the result next to StartPos and EndPos cannot
 * overwrite them. Being a constant, it exists once the module has been loaded, which is early
 * enough for the methods above.
 */
export const authorOf = (info: ReviewInfo): Pick<Gathered, 'UserId' | 'UserName' | 'DateTime'> => ({
  UserId: info.GetUserId(),
  UserName: info.GetUserName(),
  DateTime: info.GetDateTime(),
});
