import {
  nTWTNone,
  text_fit_Auto,
  text_fit_No,
  text_fit_NormAuto,
  VERTICAL_ANCHOR_TYPE_BOTTOM,
  VERTICAL_ANCHOR_TYPE_CENTER,
} from '../../../base/codes/binary/presentationBinary.ts';
import { align_Center, align_Right } from '../../../base/codes/textFormatting.ts';
import { CollaborativeEditing, History } from '../../../base/globals.ts';
import { methodsOf } from '../../../base/methods.ts';
import { isRealNumber } from '../../../format/base/comparison.ts';
import { getParaDrawing } from '../../../format/shape/getParaDrawing.ts';
import { CBodyPr } from '../../../format/text/CBodyPr.ts';
import { CTextFit } from '../../../format/text/CTextFit.ts';
import { ExecuteNoHistory } from '../../../history/ExecuteNoHistory.ts';
import { CGraphicObjectBase } from '../CGraphicObjectBase.ts';
import type { CShape } from '../CShape.ts';
import type { DrawingFrame } from '../objectFrame.ts';
import type { TextMetrics } from './shapeTextLayout.ts';
import { titles } from './textStyles.ts';

/** The size of letters with the reduction of the line spacing, in thousandths of a percent. */
type TextScale = readonly [fontScale: number, lnSpcReduction: number];
/** From large to small. */
const scales: readonly TextScale[] = [
  [100_000, 0],
  [100_000, 10_000],
  [92_500, 10_000],
  [85_000, 20_000],
  [77_500, 20_000],
  [70_000, 20_000],
  [62_500, 20_000],
  [55_000, 20_000],
  [47_500, 20_000],
  [40_000, 20_000],
  [32_500, 20_000],
  [25_000, 20_000],
];
/** Those of titles, which stay large for longer. */
const titleSize = 90_000;
const titleScales: typeof scales = [[100_000, 0], [titleSize, 0], ...scales.slice(3)];
const isLarger = (one: TextScale, other: TextScale): boolean =>
  one[0] > other[0] || (one[0] === other[0] && one[1] < other[1]);
/** What no file and no step gave, but the fitting of a text. */
const madeFits = new WeakSet<CTextFit>();
/** What stands for the scale that a file did not say. */
const loadedFits = new WeakSet<CTextFit>();

/** The height that a text takes, and that which is there for it. */
export interface TextRoom {
  readonly taken: number;
  readonly there: number;
}
/** The same for the size that a file gives. */
export interface GivenRoom extends TextRoom {
  readonly scale: TextScale;
}

/** The lines of a font are not as high everywhere: files hold texts that are so much higher than their shapes. */
const tolerance = 1.02;
/** Titles a little smaller may be higher still: that is how two lines stand in the usual frame. */
const titleTolerance = 1.2;
const wholeSize = 100_000;
const least = 25_000;
/** What no eye sees, in millimetres. */
const precision = 0.01;

/** Right and down as the lines of a text see them, by the quarters that they are turned clockwise. */
const rightward = [
  [1, 0],
  [0, 1],
  [-1, 0],
  [0, -1],
] as const;

/**
 * A text and its shape come to fit each other after the text was changed: the shape grows, or the text shrinks. What a
 * file says of both holds until then.
 */
export const shapeTextFit = methodsOf<CShape>()({
  /** Brings the frame into line with its text, or the text with its frame; true when the frame has changed. */
  checkExtentsByDocContent(_isForced = false, isWithGroups = true): boolean {
    this.bCheckAutoFitFlag = false;
    if (!this.getDocContent() || this.getKeeper()?.fitMember(this)) return false;
    if (this.bWordShape) return this.checkAutofit() && this.takeFrame(this.getFrame());
    const { textFit } = this.getBodyPr();
    if (textFit?.type === text_fit_NormAuto) this.fitTextToFrame();
    if (textFit?.type !== text_fit_Auto) return false;
    const isChanged = this.fitFrameToText();
    if (isChanged && isWithGroups) this.group?.getMainGroup().updateCoordinatesAfterInternalResize();
    return isChanged;
  },

  /** Another outline gives the text other room. How small the letters are then is in no step: others find it out alike. */
  fitToOutline(): void {
    if (this.getBodyPr().textFit?.type === text_fit_NormAuto) this.txBody?.noteRoom();
    this.checkExtentsByDocContent(true, true);
  },

  /** A text that shrinks by itself has more room now, or less. */
  handleUpdateExtents(): void {
    CGraphicObjectBase.prototype.handleUpdateExtents.call(this);
    if (this.fittedRoom || this.givenFit) this.bCheckAutoFitFlag = true;
  },

  setTextFit(type: number): void {
    const bodyPr = this.bodyPr?.createDuplicate() ?? new CBodyPr();
    bodyPr.textFit = new CTextFit(type);
    this.setBodyPr(bodyPr);
  },

  /**
   * Files know boxes of one size, and such as are always as large as their text. One that was drawn is the first for as long
   * as its text has room there, and then the second.
   */
  followDrawnSize(): void {
    const { drawnSize: size } = this;
    if (!size) return;
    const isGrown = this.getBodyPr().textFit?.type === text_fit_Auto;
    const own = CGraphicObjectBase.prototype.getFrame.call(this);
    // Whoever has sized it since has chosen another size.
    const drawn = isGrown ? size : { extX: own.extX, extY: own.extY };
    if (drawn.extX !== size.extX || drawn.extY !== size.extY) this.setDrawnSize(drawn);
    const { extX, extY } = ExecuteNoHistory(() => this.frameAroundText({ ...own, ...drawn }), this, []);
    this.recalcInfo.recalculateContent = true;
    const isFull = extX > drawn.extX + precision || extY > drawn.extY + precision;
    if (isFull === isGrown) return;
    this.setTextFit(isFull ? text_fit_Auto : text_fit_No);
    if (!isFull) this.takeFrame({ ...own, ...drawn });
    getParaDrawing(this)?.CheckWH();
  },

  takeFrame({ extX, extY }: DrawingFrame): boolean {
    const xfrm = this.frameForSize();
    if (Math.abs(extX - xfrm.extX!) < precision && Math.abs(extY - xfrm.extY!) < precision) return false;
    xfrm.setExtX(extX);
    xfrm.setExtY(extY);
    return true;
  },

  /** The edge stays at which the text begins to grow: that which the anchor names, and without a wrap the alignment. */
  fitFrameToText(): boolean {
    this.recalculate();
    const before = CGraphicObjectBase.prototype.getFrame.call(this);
    const { extX, extY } = ExecuteNoHistory(() => this.frameAroundText(before), this, []);
    const [dx, dy] = [extX - before.extX, extY - before.extY];
    if (Math.abs(dx) < precision && Math.abs(dy) < precision) return false;
    const bodyPr = this.getBodyPr();
    const quarters = this.textQuarters(bodyPr);
    const right = rightward[quarters % 4]!;
    const down = rightward[(quarters + 1) % 4]!;
    const across =
      bodyPr.anchor === VERTICAL_ANCHOR_TYPE_CENTER ? 0 : bodyPr.anchor === VERTICAL_ANCHOR_TYPE_BOTTOM ? -0.5 : 0.5;
    const jc = this.getDocContent()?.GetFirstParagraph()?.Get_CompiledPr2(false).ParaPr.Jc;
    const along =
      bodyPr.wrap !== nTWTNone || jc === align_Center || bodyPr.anchorCtr ? 0 : jc === align_Right ? -0.5 : 0.5;
    // Upside down, the text is turned around.
    const sign = before.flipV ? -1 : 1;
    const moveX = sign * dx * (right[0] * along + down[0] * across);
    const moveY = sign * dy * (right[1] * along + down[1] * across);
    const [sin, cos] = [Math.sin(before.rot), Math.cos(before.rot)];
    const { cx, cy } = this.group?.getResultScaleCoefficients() ?? { cx: 1, cy: 1 };
    const xfrm = this.frameForSize();
    xfrm.setOffX(xfrm.offX! + (moveX * cos - moveY * sin - dx / 2) / cx);
    xfrm.setOffY(xfrm.offY! + (moveX * sin + moveY * cos - dy / 2) / cy);
    xfrm.setExtX(extX / cx);
    xfrm.setExtY(extY / cy);
    return true;
  },

  /** Gives the text the largest size with which it stays in the shape. The size follows from the text: no step keeps it. */
  fitTextToFrame(): void {
    // Before this step, the size is the given one again.
    const { givenFit } = this;
    if (givenFit && History.IsTakenBack?.(givenFit.since)) givenFit.since = History.GetStep?.() ?? null;
    const givenRoom = this.roomOfFile();
    const given = givenRoom?.scale;
    const isTitle = titles.includes(this.getPlaceholderType());
    const usual = isTitle ? titleScales : scales;
    const steps = given
      ? [...usual.filter((one) => isLarger(one, given)), given, ...usual.filter((one) => isLarger(given, one))]
      : usual;
    const fits = (index: number): boolean => {
      this.setTextScale(...steps[index]!);
      this.recalculate();
      const content = this.getDocContent()!;
      const { contentH, textRectH: there } = ExecuteNoHistory(
        () => this.recalculateDocContent(content, this.getBodyPr()),
        this,
        [],
      );
      // A title is of whole size only where its empty lines have room, too.
      const taken = isTitle && index === 0 ? contentH : this.heightForLetters(contentH);
      const most = there * (isTitle && steps[index]![0] === titleSize ? titleTolerance : tolerance);
      const isAsGiven = steps[index] === given && contentH <= givenRoom!.taken + precision;
      const isEnough = taken <= most || (isAsGiven && there >= givenRoom!.there - precision);
      this.fittedRoom = isEnough ? { taken: contentH, there } : null;
      return isEnough;
    };
    const { fontScale = wholeSize, lnSpcReduction = 0 } = this.getBodyPr().textFit ?? {};
    const current = steps.findIndex((scale) => scale[0] === fontScale && scale[1] === lnSpcReduction);
    // Others see the same size, whatever the text was like on the way. Columns are full, however much the last one holds.
    const isComparable = !CollaborativeEditing && (this.getBodyPr().numCol ?? 1) <= 1;
    const before = isComparable ? (this.fittedRoom ?? (givenFit ? null : givenRoom)) : null;
    // What was too long for the next size is so still, unless the text has become shorter: a letter costs one layout.
    if (before && current > 0 && fits(current)) {
      const { taken, there } = this.fittedRoom!;
      const isNoShorter = before === givenRoom ? taken === before.taken : taken >= before.taken;
      if (isNoShorter && there === before.there) return;
    }
    if (fits(0)) return;
    let [low, high] = [0, steps.length - 1];
    // Where smaller letters have no room either, the search would pass over the size of the file.
    if (given && fits(steps.indexOf(given))) high = steps.indexOf(given);
    while (high - low > 1) {
      const middle = (low + high) >> 1;
      if (fits(middle)) high = middle;
      else low = middle;
    }
    fits(high);
  },

  /**
   * Keeps how much room a text takes with the size that its file gives. Other programs measure letters and fit them otherwise: a
   * text that gets no higher than that doesn't get smaller.
   */
  noteGivenRoom({ contentH: taken, textRectH: there }: TextMetrics): void {
    if (this.givenRoom || this.givenFit || this.bWordShape || this.hasLoadedFit()) return;
    const { type, fontScale = wholeSize, lnSpcReduction = 0 } = this.getBodyPr().textFit ?? {};
    if (type !== text_fit_NormAuto || (fontScale === wholeSize && !lnSpcReduction)) return;
    this.givenRoom = { scale: [fontScale, lnSpcReduction], taken, there };
  },
  /** The same, while it counts. Others may see the text for the first time when it has changed: they couldn't find out alike. */
  roomOfFile(): GivenRoom | null {
    const own = this.txBody?.bodyPr?.textFit;
    // Whoever asks for the shrinking anew wants the text to have room.
    if (own && !own.fontScale && !own.lnSpcReduction && !madeFits.has(own)) this.givenRoom = null;
    return CollaborativeEditing ? null : this.givenRoom;
  },

  /** The height with which all letters of a text stand in its shape: empty lines around them may lie outside. */
  heightForLetters(height: number): number {
    const { anchor, numCol } = this.getBodyPr();
    const seen = (numCol ?? 1) > 1 ? null : this.txBody!.content.getSeenLines();
    if (!seen) return height;
    const { top, bottom } = seen;
    if (anchor === VERTICAL_ANCHOR_TYPE_BOTTOM) return height - top;
    return anchor === VERTICAL_ANCHOR_TYPE_CENTER ? Math.max(2 * bottom - height, height - 2 * top) : bottom;
  },

  /** For a text of which the file says that it shrinks, and not by how much: from now on, that is as if the file said it. */
  fitLoadedText(): void {
    const { textFit } = this.getBodyPr();
    if (!this.getDocContent() || textFit?.type !== text_fit_NormAuto || (textFit.fontScale && !this.hasLoadedFit()))
      return;
    this.fitTextToFrame();
    this.givenFit = null;
    this.fittedRoom = null;
    const { textFit: found } = this.txBody!.bodyPr ?? {};
    if (found) loadedFits.add(found);
  },
  hasLoadedFit(): boolean {
    const { textFit } = this.txBody?.bodyPr ?? {};
    return textFit !== undefined && loadedFits.has(textFit);
  },

  setTextScale(fontScale: number, lnSpcReduction: number): void {
    const body = this.txBody;
    const before = body?.getCompiledBodyPr().textFit;
    if (!body || ((before?.fontScale ?? wholeSize) === fontScale && (before?.lnSpcReduction ?? 0) === lnSpcReduction))
      return;
    // Whoever opens the text as it is now finds no other scale than this one.
    const isWhole = (fit: CTextFit | undefined): boolean => !fit?.fontScale && !fit?.lnSpcReduction;
    if (fontScale === wholeSize && !lnSpcReduction && this.givenFit && isWhole(this.givenFit.textFit)) {
      this.takeTextFit(this.givenFit.textFit);
      if (isWhole(body.getCompiledBodyPr().textFit)) return;
    }
    const textFit = new CTextFit(text_fit_NormAuto);
    if (fontScale !== wholeSize) textFit.fontScale = fontScale;
    if (lnSpcReduction) textFit.lnSpcReduction = lnSpcReduction;
    this.givenFit ??= { textFit: body.bodyPr?.textFit, since: History.GetStep?.() ?? null };
    madeFits.add(textFit);
    this.takeTextFit(textFit);
  },

  takeTextFit(textFit: CTextFit | undefined): void {
    const body = this.txBody!;
    ExecuteNoHistory(
      () => {
        const bodyPr = body.bodyPr?.createDuplicate() ?? new CBodyPr();
        bodyPr.textFit = textFit;
        body.setBodyPr(bodyPr);
      },
      this,
      [],
    );
  },

  /** A step back has restored the frame. How small the letters are follows from the text, or again from the file. */
  refitText(): void {
    this.bCheckAutoFitFlag = false;
    if (this.getKeeper()?.fitMember(this)) return;
    if (this.bWordShape || this.getBodyPr().textFit?.type !== text_fit_NormAuto) return;
    const { givenFit } = this;
    // Nobody has written there: the letters are as small as the file or a step says.
    if (!givenFit && !CollaborativeEditing) return;
    if (!givenFit || !History.IsTakenBack?.(givenFit.since)) {
      this.fitTextToFrame();
      return;
    }
    // The step may have brought back what was there before.
    const { textFit } = this.txBody!.bodyPr ?? {};
    if (textFit && madeFits.has(textFit)) this.takeTextFit(givenFit.textFit);
  },

  /** Fonts have come that a text had to do without when it was fitted: it takes other room than was found. */
  fitTextAnew(): void {
    if (!this.givenFit) this.givenRoom = null;
    if (this.hasLoadedFit()) {
      this.fitLoadedText();
      return;
    }
    if (!(this.fittedRoom || this.givenFit) || this.getBodyPr().textFit?.type !== text_fit_NormAuto) return;
    // The letters are again as small as the file says.
    if (!CollaborativeEditing && History.IsTakenBack?.(this.changedSince)) return;
    this.fittedRoom = null;
    this.fitTextToFrame();
  },

  /** Ends the shrinking of the text; with a limit only where the text has become as small as it can be. */
  checkResetAutoFit(isOnlyLeast = false): void {
    const textFit = this.txBody?.getCompiledBodyPr().textFit;
    const fontScale = textFit?.type === text_fit_NormAuto ? textFit.fontScale : undefined;
    if (!isRealNumber(fontScale) || fontScale >= wholeSize || (isOnlyLeast && fontScale > least)) return;
    if (isOnlyLeast) this.keepScaledSizes();
    const bodyPr = this.txBody!.getCompiledBodyPr().createDuplicate();
    bodyPr.textFit = new CTextFit(text_fit_No);
    this.txBody!.setBodyPr(bodyPr);
  },

  /** The letters stay as small as they are shown. */
  keepScaledSizes(): void {
    for (const paragraph of this.txBody!.content.GetAllParagraphs({ All: true })) {
      const mark = paragraph.GetParaEndRun();
      paragraph.CheckRunContent((run) => {
        const size = run.Get_CompiledPr(false).FontSize;
        if (!isRealNumber(run.Pr.FontSize) || !isRealNumber(size) || run.Pr.FontSize === size) return false;
        run.SetFontSize(size);
        if (run === mark) paragraph.TextPr.Apply_TextPr(run.Pr);
        return false;
      });
    }
  },
});
