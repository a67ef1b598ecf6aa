/*
 * Works out which stretches behind the text of a range are to be coloured, framed or marked, and
 * gathers them in lists by kind without painting anything. Elements arrive in the order of the
 * text and are given flags, comments and links at once; the bidi flow then returns them in the
 * order of the line, where they get their places across. Comments and permitted ranges stay open
 * over ranges and lines until they are removed, and are taken over from the page before by
 * resetPage. The lists are emptied by beginRange, so they have to be read after endRange and
 * before the next range. Line, Y0 and Y1 come from the caller.
 */
import { c_oKweShd, highlight_None } from '../../../common/base/codes/textFormatting.ts';
import { editor } from '../../../common/base/globals.ts';
import { getUserColorById } from '../../../common/base/userColors.ts';
import { CreateUniFillByUniColor } from '../../../common/format/fills/createFill.ts';
import type { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import { CDocumentShd } from '../../../common/formatting/CDocumentShd.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { HighLight } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { BidiFlow } from '../../../common/text/BidiFlow.ts';
import { DIRECTION } from '../../../common/text/KweBidi.ts';
import type { CommentsManager } from '../../document/documentServices.ts';
import type { LinkTarget } from '../../fields/LinkTarget.ts';
import type { ParaFieldChar } from '../../fields/ParaFieldChar.ts';
import { ParagraphComplexFieldStack } from '../../fields/ParagraphComplexFieldStack.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { ParagraphDrawState } from './ParagraphDrawState.ts';
import { CParaDrawingRangeLines, type LineColor } from './rangeLines.ts';

/**
 * The flags are bits of one number: a letter with shading, highlight and a comment allowed has
 * 0x01 + 0x08 + 0x04 = 0x0D. They say what may be shown; addHighlight still looks for a colour
 * where one is needed.
 */
export const FLAG_SHD = 0x01;
export const FLAG_COMPLEX_FIELD = 0x02;
export const FLAG_COMMENT = 0x04;
export const FLAG_HIGHLIGHT = 0x08;
export const FLAG_SEARCH = 0x10;
export const FLAG_COLLABORATION = 0x20;
export const FLAG_PERM_RANGE = 0x40;

/**
 * For a comment that the manager doesn't know, or where there is no manager.
 */
export const DEFAULT_COMMENT_COLOR = new CDocumentColor(255, 231, 148);
const permission = new CDocumentColor(233, 233, 233);
const restrictedPermission = new CDocumentColor(255, 254, 213);

/**
 * A snapshot of what held when the element was met. By the time the flow returns it, comments may
 * have ended and links been left.
 */
interface Piece {
  element: CRunElementBase;
  run: ParaRun;
  flags: number;
  hyperlink: LinkTarget | null;
  collaboration: LineColor | null;
  comments: readonly string[];
  isCurrentComment: boolean;
  /** What begins before it and what ends behind it. */
  limits: { limit: Limit; isBehind: boolean }[];
}

/** Where a comment, or a range that some people may edit, begins or ends. */
interface Limit {
  readonly kind: 'comment' | 'permission';
  readonly id: string;
  readonly isStart: boolean;
}

/**
 * The bounds may be null for a line and range, and the equation is then passed over.
 */
interface MarkedEquation {
  readonly Root: {
    Get_LineBound(line: number, range: number): { X: number; Y: number; W: number; H: number } | null;
    IsEmptyRange(line: number, range: number): boolean;
    Draw_HighLights(state: ParagraphHighlightDrawState): void;
  };
}

/** Gathers what lies behind the text of a range: highlight, shading, comments, found text and the like. */
export class ParagraphHighlightDrawState {
  readonly drawState: ParagraphDrawState;
  Page = 0;
  Line = 0;
  Range = 0;
  CurPos = new CParagraphContentPos();
  DrawShd = true;
  DrawColl = false;
  DrawSearch = false;
  DrawFields = false;
  /** The fields of a form are marked, for those who can change nothing else. */
  private isFilling = false;
  DrawComments = true;
  DrawSolvedComments = true;
  DrawPermRanges = true;
  /**
   * Each list takes stretches of one kind, all in the same coordinates, so that the kinds can be
   * painted in layers.
   */
  High = new CParaDrawingRangeLines();
  Coll = new CParaDrawingRangeLines();
  Find = new CParaDrawingRangeLines();
  Comm = new CParaDrawingRangeLines();
  Shd = new CParaDrawingRangeLines();
  CFields = new CParaDrawingRangeLines();
  HyperCF = new CParaDrawingRangeLines();
  Perm = new CParaDrawingRangeLines();
  Borders = new CParaDrawingRangeLines();
  /** The grounds of forms and controls. */
  Forms = new CParaDrawingRangeLines();
  /** The limits in the range, with their places across. */
  Limits: (Limit & { x: number })[] = [];
  /** Those that wait for the next piece of text, and the last piece of the range. */
  private waitingLimits: Limit[] = [];
  private lastPiece: Piece | null = null;
  /**
   * Kept beside the list of comments so that it can be noted for each piece without a search.
   */
  haveCurrentComment = false;
  currentCommentId: string | -1 = -1;
  /**
   * The comments that are open at this point, the earliest first: that one gives the colour.
   */
  comments: string[] = [];
  permRanges: string[] = [];
  hyperlinks: LinkTarget[] = [];
  /**
   * A count and not a switch, because found places may overlap: after two begin and one ends, the
   * text is still marked.
   */
  searchCounter = 0;
  Paragraph!: Paragraph;
  Graphics!: CGraphicsBase;
  X = 0;
  /**
   * The upper and lower edge of the band to mark; arguments of an equation change them for a
   * while.
   */
  Y0 = 0;
  Y1 = 0;
  spaces = 0;
  complexFields = new ParagraphComplexFieldStack();
  bidiFlow = new BidiFlow<Piece>(this);
  /**
   * The run whose properties are in the fields below; null makes handleRun read them again.
   */
  private run: ParaRun | null = null;
  private highlight: HighLight = highlight_None;
  private shdColor: CDocumentColor | undefined = undefined;
  private shdAlpha = 255;
  private shd: CDocumentShd | undefined = undefined;
  private border: CDocumentBorder | undefined = undefined;
  private permColor: CDocumentColor = permission;
  private commentsManager: CommentsManager | null = null;

  constructor(drawState: ParagraphDrawState) {
    this.drawState = drawState;
  }

  init(paragraph: Paragraph, graphics: CGraphicsBase): void {
    this.Paragraph = paragraph;
    this.Graphics = graphics;
    // Outside the document editor this is null, which turns off the shading of runs and everything
    // about comments.
    const document = paragraph.LogicDocument?.IsDocumentEditor() ? paragraph.LogicDocument : null;
    this.commentsManager = document?.GetCommentsManager?.() ?? null;
    this.DrawShd = document !== null;
    // What only those see who work on the document is no matter of a print.
    const isSeen = !graphics.isPdf() && !graphics.isPrintMode;
    this.DrawColl = isSeen;
    this.DrawFields = isSeen;
    this.isFilling = isSeen && document?.IsFillingFormMode?.() === true;
    this.DrawSearch = isSeen && document?.SearchEngine?.Selection === true;
    this.DrawComments = isSeen && this.commentsManager?.isUse() === true;
    this.DrawSolvedComments = this.commentsManager?.isUseSolved() ?? false;
    this.DrawPermRanges = isSeen;
    this.currentCommentId = this.commentsManager?.getCurrentCommentId() ?? -1;
    // Permitted ranges get another colour where the rest of the document can only be viewed or
    // commented on.
    const isRestricted = editor?.isRestrictionView?.() || editor?.isRestrictionComments?.();
    this.permColor = document && isRestricted ? restrictedPermission : permission;
  }

  /**
   * Needs init to have run, since the filters for comments and the number of the current one are
   * used here.
   */
  resetPage(page: number): void {
    this.Page = page;
    this.CurPos = new CParagraphContentPos();
    this.searchCounter = 0;
    this.comments = [];
    this.permRanges = [];
    this.waitingLimits = [];
    this.haveCurrentComment = false;
    // What was still open at the end of the page before goes on here. There may be no such page,
    // and the lists then stay empty.
    const before = this.Paragraph.GetEndInfoByPage(page - 1);
    // They go through addComment so that solved or hidden ones are left out and the current one is
    // recognised.
    for (const id of before?.Comments ?? []) this.addComment(id);
    this.permRanges.push(...(before?.PermRanges ?? []));
    this.complexFields.resetPage(this.Paragraph, page);
  }

  beginRange(range: number, x: number, spaces: number): void {
    const { High, Coll, Find, Comm, Shd, CFields, HyperCF, Perm, Borders, Forms } = this;
    // The lists are emptied and not replaced, so whoever holds one finds the stretches of the new
    // range in it.
    for (const lines of [High, Coll, Find, Comm, Shd, CFields, HyperCF, Perm, Borders, Forms]) lines.Clear();
    this.Limits = [];
    this.lastPiece = null;
    this.Range = range;
    this.X = x;
    // In a line from left to right the label comes before the text and moves X past itself; from
    // right to left that is done in endRange.
    if (!this.Paragraph.isRtlDirection()) this.checkNumbering(false);
    this.spaces = spaces;
    this.Paragraph.beginBidiFlow(this.bidiFlow, this.Line, range);
    // Forgetting run, shading and border keeps the look of the last range from reaching into this
    // one, even if the same run goes on.
    this.run = null;
    this.highlight = highlight_None;
    this.shdColor = undefined;
    this.shd = undefined;
    this.shdAlpha = 255;
    this.border = undefined;
  }

  endRange(): void {
    // The flow is emptied first: X then stands at the end of the text, where the label of a line
    // from right to left has its place.
    this.bidiFlow.end();
    if (this.Paragraph.isRtlDirection()) this.checkNumbering(true);
  }

  addComment(id: string): void {
    // A comment that isn't shown never enters the list, so no later step has to ask again.
    if (!this.DrawComments || (!this.DrawSolvedComments && this.commentsManager?.GetById(id)?.IsSolved?.())) return;
    this.comments.push(id);
    if (id === this.currentCommentId) this.haveCurrentComment = true;
  }

  removeComment(id: string): void {
    // Unknown ids do no harm, and an id that was added twice goes at once.
    this.comments = this.comments.filter((known) => known !== id);
    if (id === this.currentCommentId) this.haveCurrentComment = false;
  }

  addPermRange(id: string): void {
    this.permRanges.push(id);
  }

  removePermRange(id: string): void {
    this.permRanges = this.permRanges.filter((known) => known !== id);
  }

  /** The cursor is in the range. */
  isCurrentPermission(id: string): boolean {
    return this.Paragraph.LogicDocument?.currentPermissions?.includes(id) === true;
  }

  /** Notes that something begins or ends here, where that is shown. An end is told before what ends is forgotten. */
  addLimit(kind: Limit['kind'], id: string, isStart: boolean): void {
    // A comment is looked up among the open ones, so its start has to be told after addComment.
    // That also keeps out the limits of solved comments that aren't shown.
    const isShown = kind === 'comment' ? this.comments.includes(id) : this.DrawPermRanges;
    if (!isShown) return;
    const limit = { kind, id, isStart };
    // An end belongs behind the last piece of this range. If there is none yet, it waits like a
    // start and is placed before the next piece, which may be in a later range.
    if (!isStart && this.lastPiece) this.lastPiece.limits.push({ limit, isBehind: true });
    else this.waitingLimits.push(limit);
  }

  increaseSearchCounter(): void {
    this.searchCounter++;
  }

  decreaseSearchCounter(): void {
    this.searchCounter--;
  }

  /** The element is in a field of a form, or is a box or a list itself: what shows those may end them, too. */
  private isFilledIn(element: CRunElementBase): boolean {
    // The field is asked itself as well, because a box or a list may be marked although the stack
    // isn't in a form at that point.
    const field = element.IsFieldChar() ? (element as ParaFieldChar).GetComplexField() : null;
    return this.complexFields.isForm || field?.isPressed() === true;
  }

  private getFlags(element: CRunElementBase, isCollaboration: boolean): number {
    // Paragraph marks and breaks get no shading, highlight, comment or field mark, but can be
    // found, changed by others or permitted: a mark in a found text may have FLAG_SEARCH alone.
    const isEnd = element.IsParaEnd() || element.IsBreak();
    let flags = isEnd ? 0 : FLAG_SHD | FLAG_HIGHLIGHT;
    if (this.comments.length && !isEnd) flags |= FLAG_COMMENT;
    const { isCurrent } = this.complexFields;
    const isMarked = (this.DrawFields && isCurrent) || (this.isFilling && this.isFilledIn(element));
    if (isMarked && !isEnd) flags |= FLAG_COMPLEX_FIELD;
    if (this.DrawSearch && this.searchCounter > 0) flags |= FLAG_SEARCH;
    if (this.DrawColl && isCollaboration) flags |= FLAG_COLLABORATION;
    if (this.DrawPermRanges && this.permRanges.length) flags |= FLAG_PERM_RANGE;
    return flags;
  }

  handleRunElement(element: CRunElementBase, run: ParaRun, collaboration: LineColor | null): void {
    // Has to agree with the pass that draws the text: an element that takes no room there must
    // take none here, or the marks drift away from the letters.
    if (!this.complexFields.checkRunElement(element) || (element.IsDrawing() && !element.IsInline())) return;
    const flags = this.getFlags(element, collaboration !== null);
    // The innermost link wins, and the one of a field serves when no link is open.
    const hyperlink = this.hyperlinks.at(-1) ?? this.complexFields.getLink();
    // A copy, since addComment extends the same array and would otherwise change pieces that are
    // still waiting.
    const comments = flags & FLAG_COMMENT ? [...this.comments] : [];
    const limits = this.waitingLimits.map((limit) => ({ limit, isBehind: false }));
    // Emptied once handed over, so that a limit is placed with one piece and no other.
    this.waitingLimits = [];
    const isCurrentComment = this.haveCurrentComment;
    // Remembered so that an end that follows can still be hung on this piece while it waits in the
    // flow.
    this.lastPiece = { element, run, flags, hyperlink, collaboration, comments, isCurrentComment, limits };
    this.bidiFlow.add(this.lastPiece, element.getBidiType(), element.GetCodePoint());
  }

  handleBidiFlow(piece: Piece, direction: number): void {
    const { element, run, flags, hyperlink, collaboration, comments, isCurrentComment } = piece;
    const width = element.GetWidthVisible();
    // Before and behind change sides with the direction. At X 40 with a width of 3, a start lies
    // at 40 from left to right and at 43 from right to left; an end is the other way round.
    for (const { limit, isBehind } of piece.limits)
      this.Limits.push({ ...limit, x: this.X + (isBehind === (direction === DIRECTION.L) ? width : 0) });
    // Pieces come in the order of the line, so the run may change back and forth; its colours must
    // be in place before addHighlight reads them.
    this.handleRun(run);
    // A hidden element gets no marks but keeps its width, so what follows stays under its text.
    if (!this.Graphics.hiddenParts?.has(element))
      this.addHighlight(this.X, this.X + width, flags, hyperlink, collaboration, comments, isCurrentComment);
    this.X += width;
  }

  /** What lies behind an equation: marks of comments and of co-authors take all of it. */
  handleParaMath({ Root }: MarkedEquation): void {
    const bounds = Root.Get_LineBound(this.Line, this.Range);
    // Nothing is given to the flow for a part of an equation that has no bounds or is empty.
    if (!bounds || Root.IsEmptyRange(this.Line, this.Range)) return;
    const { haveCurrentComment, searchCounter } = this;
    // What is open where the equation stands in the text. The function below may run later, when
    // other comments have begun or ended, so the lists are copied.
    const around = {
      comments: [...this.comments],
      permRanges: [...this.permRanges],
      haveCurrentComment,
      searchCounter,
    };
    this.bidiFlow.addWhole(() => {
      // The state of the later moment is put aside, the one around the equation is used for
      // marking it, and then the later one comes back. Without that, text behind the equation
      // would get its comments.
      const { comments, permRanges, haveCurrentComment, searchCounter } = this;
      Object.assign(this, around);
      this.markEquation(Root, Root.Get_LineBound(this.Line, this.Range)!);
      Object.assign(this, { comments, permRanges, haveCurrentComment, searchCounter });
    });
  }

  private markEquation(Root: MarkedEquation['Root'], bounds: { X: number; Y: number; W: number; H: number }): void {
    // Kept to be put back at the end, as the arguments of the equation move X and the band, and
    // two lists are exchanged.
    const { Y0, Y1, Coll, Comm, X } = this;
    // Marks of comments and co-authors inside the equation go to lists of their own first; the
    // other kinds go straight into those of the range.
    const [coll, comm] = [new CParaDrawingRangeLines(), new CParaDrawingRangeLines()];
    Object.assign(this, { Coll: coll, Comm: comm });
    Root.Draw_HighLights(this);
    // The last argument still waits in the flow. It has to come out while the temporary lists are
    // in place.
    this.bidiFlow.end();
    const whole = (lines: CParaDrawingRangeLines, into: CParaDrawingRangeLines): void => {
      // The first stretch stands for all: its colour and data are spread over the whole bounds. If
      // there is none, the equation gets no mark of that kind.
      const first = lines.getNext();
      if (!first) return;
      const { r, g, b, Additional } = first;
      into.Add(bounds.Y, bounds.Y + bounds.H, bounds.X, bounds.X + bounds.W, 0, r, g, b, Additional);
    };
    whole(comm, Comm);
    whole(coll, Coll);
    // X goes on from where it was before the equation, not from where the last argument has left
    // it: from 20 with a width of 15 to 35.
    Object.assign(this, { Coll, Comm, Y0, Y1, X: X + bounds.W });
  }

  /** An argument of an equation has a band of its own. */
  enterArgument(x: number, top: number, bottom: number): void {
    // Pieces of the argument before are placed with the old X and band, so they must come out
    // before the new values are set.
    this.bidiFlow.end();
    this.bidiFlow.begin(false);
    Object.assign(this, { X: x, Y0: top, Y1: bottom });
  }

  handleRun(run: ParaRun): void {
    // Also keeps the same border object for the whole run.
    if (run === this.run) return;
    this.run = run;
    const { Shd, HighLight, HighlightColor, Bdr } = run.getCompiledPr();
    const theme = this.drawState.getTheme();
    const colorMap = this.drawState.getColorMap();
    this.shd = this.DrawShd ? Shd : undefined;
    // This colour takes the place of the run's shading, and is shown even where shading is turned
    // off.
    if (HighlightColor) {
      this.shd = new CDocumentShd();
      this.shd.Value = c_oKweShd.Clear;
      this.shd.ThemeFill = CreateUniFillByUniColor(HighlightColor);
    }
    // Cleared first, so that a run without shading doesn't take the colour of its neighbour. The
    // old alpha may stay, as it is read only together with a colour.
    this.shdColor = undefined;
    if (this.shd && !this.shd.IsNil()) {
      this.shdColor = this.shd.GetSimpleColor(theme, colorMap);
      this.shdAlpha = this.shd.GetAlpha(theme, colorMap);
    }
    this.highlight = HighLight ?? highlight_None;
    // Runs with the same border stand in one frame.
    if (!Bdr || Bdr.IsNone()) this.border = undefined;
    else if (!this.border?.Is_Equal(Bdr)) this.border = Bdr;
  }

  addHighlight(
    x0: number,
    x1: number,
    flags: number,
    hyperlink: LinkTarget | null,
    collaboration: LineColor | null,
    comments: readonly string[],
    isCurrentComment: boolean,
    additional?: unknown,
  ): void {
    // The band and the colours come from the current state, so handleRun has to be called for the
    // right run before this.
    const { Y0, Y1, shdColor, highlight, permColor } = this;
    if (flags & FLAG_SHD && shdColor)
      this.Shd.addWithAlpha(Y0, Y1, x0, x1, 0, shdColor.r, shdColor.g, shdColor.b, this.shdAlpha, this.shd);
    if (flags & FLAG_SHD && this.border) this.Borders.Add(Y0, Y1, x0, x1, 0, 0, 0, 0, this.border);
    // Links have no flag: having one is enough.
    if (hyperlink) this.HyperCF.Add(Y0, Y1, x0, x1, 0, 0, 0, 0, hyperlink);
    if (flags & FLAG_COMPLEX_FIELD) this.CFields.Add(Y0, Y1, x0, x1, 0, 0, 0, 0);
    // The first comment gives the colour, and all ids go along as one text: "a" and "b" become
    // "a,b". Where a comment begins or ends the text changes, though the colour may not.
    if (flags & FLAG_COMMENT && comments.length) {
      const { r, g, b } = this.getCommentColor(comments[0]!, isCurrentComment);
      this.Comm.Add(Y0, Y1, x0, x1, 0, r, g, b, comments.join());
    }
    if (flags & FLAG_HIGHLIGHT && highlight !== highlight_None)
      this.High.Add(Y0, Y1, x0, x1, 0, highlight.r, highlight.g, highlight.b, additional, highlight);
    if (flags & FLAG_SEARCH) this.Find.Add(Y0, Y1, x0, x1, 0, 0, 0, 0);
    if (flags & FLAG_COLLABORATION && collaboration)
      this.Coll.Add(Y0, Y1, x0, x1, 0, collaboration.r, collaboration.g, collaboration.b);
    if (flags & FLAG_PERM_RANGE) this.Perm.Add(Y0, Y1, x0, x1, 0, permColor.r, permColor.g, permColor.b);
  }

  /**
   * The colour goes by the author, so comments of one person look alike, and the current one is
   * asked for in another shade.
   */
  getCommentColor(id: string, isCurrent: boolean): LineColor {
    const comment = this.commentsManager?.GetById(id);
    return comment
      ? getUserColorById(comment.GetUserId(), comment.GetUserName(), isCurrent ? 0 : -1)
      : DEFAULT_COMMENT_COLOR;
  }

  /** The label of a list has a background of its own. */
  checkNumbering(isRtl: boolean): void {
    const { Numbering } = this.Paragraph;
    // The label stands in one range of one line; in the others X stays as it is.
    if (!Numbering.checkRange(this.Range, this.Line)) return;
    const start = this.X;
    // The room is taken before the label is measured, so the text is in place even if there is no
    // label to mark.
    this.X += Numbering.WidthVisible;
    const label = this.Paragraph.measureNumbering();
    if (!label) return;
    // Labels that don't begin where the line does stand out of it.
    const x = isRtl ? start : start + label.jc(Numbering.WidthNum);
    const { HighLight, Shd } = label.textPr;
    // The ground reaches over the space behind the label: from 20 with a label of 5 and a suffix
    // of 3 it ends at 28.
    const end = x + Numbering.WidthNum + Numbering.WidthSuff;
    if (HighLight && HighLight !== highlight_None)
      this.High.Add(this.Y0, this.Y1, x, end, 0, HighLight.r, HighLight.g, HighLight.b, undefined, label.textPr);
    const color =
      Shd && !Shd.IsNil() ? Shd.GetSimpleColor(this.drawState.getTheme(), this.drawState.getColorMap()) : null;
    // No shading, or an empty one, adds nothing, so the ground of the paragraph stays visible.
    if (color) this.Shd.Add(this.Y0, this.Y1, x, end, 0, color.r, color.g, color.b);
  }
}
