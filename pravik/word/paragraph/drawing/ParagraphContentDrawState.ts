/*
 * Paints the text of a paragraph, one range of a line at a time. Elements come in the order of the
 * text through handleRunElement and wait in the bidi flow, which hands them back through
 * handleBidiFlow in the order in which they stand on the line; X moves on by the room each one
 * takes. The look of a run is set when its first element is drawn, and setting the field run to
 * null makes the next element set it again. Letters with effects are gathered and painted as one
 * group once the run is left. The order of calls is init, resetPage, then beginRange, the elements
 * and endRange, with Line set by the caller before beginRange.
 */
import { c_oSerProp_rPrType as T } from '../../../common/base/codes/binary/documentProperties.ts';
import { para_Drawing, para_End, para_Text } from '../../../common/base/codes/paraItems.ts';
import {
  reviewtype_Common,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../../common/base/codes/textFormatting.ts';
import { editor } from '../../../common/base/globals.ts';
import { KweFormat } from '../../../common/base/namespaces.ts';
import { keptOf } from '../../../common/base/records/keptItems.ts';
import { vaKSub, vaKSuper } from '../../../common/base/scriptText.ts';
import { mmPerPoint } from '../../../common/base/units.ts';
import type { ClrMap } from '../../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { drawnLinkColor } from '../../../common/formatting/themeColors.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { type CMatrix, global_MatrixTransformer } from '../../../common/graphics/CMatrix.ts';
import { hasTextEffects } from '../../../common/shapes/effects/textEffects.ts';
import { BidiFlow } from '../../../common/text/BidiFlow.ts';
import { DIRECTION, getPairedBracketGrapheme, isPairedBracket } from '../../../common/text/KweBidi.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import { ParagraphComplexFieldStack } from '../../fields/ParagraphComplexFieldStack.ts';
import type { CRunParagraphMark } from '../../run/elements/CRunParagraphMark.ts';
import type { CRunText } from '../../run/elements/CRunText.ts';
import { drawEmphasisMark, type Emphasis, emphasisOf } from '../../run/emphasisMarks.ts';
import { type LetterBlock, letterBlockOf } from '../../run/letterBlocks.ts';
import { drawScaled, drawThrough, letterScaleOf } from '../../run/letterScale.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import { drawUpright, standsUpright } from '../../run/uprightLetters.ts';
import { drawSectionEnd } from '../../sections/sectionEndMark.ts';
import { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import { artLookOf, drawArtLetters, plainShadowOf } from './artLetters.ts';
import { LitLetters } from './LitLetters.ts';
import type { ParagraphDrawState } from './ParagraphDrawState.ts';

/** How much of a letter is seen that only says what to write. */
const paleness = 0.5;

/** White letters that stand out of the paper, or are cut into it, show by their shades alone: grey stands for those. */
const reliefShade: [number, number, number, number] = [176, 176, 176, 255];
/**
 * A kept item counts when its first byte is 1, so an Emboss item that begins with 0 doesn't make
 * the text stand out.
 */
const isRelief = (textPr: CTextPr): boolean =>
  keptOf(textPr).some(({ item, bytes }) => (item === T.Emboss || item === T.Imprint) && bytes[0] === 1);

/** On paper, a field that asks for a text has room for one. Cells and pictures show where something is to go. */
const isOpenField = (control: ContentControl): boolean =>
  control.IsForm() && control.IsPlaceHolder() && !control.IsPicture() && !control.GetTextFormPr()?.IsComb();

/**
 * The run is the one that handleRunElement was given; whose look counts is asked of the element in
 * drawPiece, and may be another run.
 */
type Piece = readonly [element: CRunElementBase, run: ParaRun];

/** What may be a tracked change: a run, or an element of an equation. */
type Reviewed = Pick<ParaRun, 'GetReviewType' | 'ReviewInfo'>;

/**
 * The width is asked for by line and range, because an equation may be broken over several of
 * them.
 */
interface DrawnEquation {
  readonly Root: {
    Draw_Elements(state: ParagraphContentDrawState): void;
    GetWidth(line: number, range: number): number;
  };
}

/** Draws the text of a paragraph, and what stands in it. */
export class ParagraphContentDrawState {
  readonly drawState: ParagraphDrawState;
  Paragraph!: Paragraph;
  Graphics!: CGraphicsBase;
  BgColor: CDocumentColor | undefined = undefined;
  Theme: CTheme | null = null;
  ColorMap: ClrMap | null = null;
  CurPos = new CParagraphContentPos();
  VisitedHyperlink = false;
  Hyperlink = false;
  Page = 0;
  Line = 0;
  Range = 0;
  /**
   * The left edge of the next thing to draw. Whatever leaves out an element still has to move it,
   * or all that follows shifts to the left.
   */
  X = 0;
  /**
   * The common baseline of the line; calcY is the one of the current run, which differs from it
   * for subscript and superscript.
   */
  Y = 0;
  LineTop = 0;
  LineBottom = 0;
  BaseLine = 0;
  complexFields = new ParagraphComplexFieldStack();
  /**
   * The run whose look is in force. Null means that the state of the graphics can't be relied on.
   */
  run: ParaRun | null = null;
  /**
   * It is subtracted from the baseline, and y grows downwards, so a positive offset lifts the
   * text.
   */
  yOffset = 0;
  textPr: CTextPr | null = null;
  /**
   * Set while a tracked change is drawn; it wins over links, fills and the colour of the text.
   */
  reviewColor: CDocumentColor | null = null;
  calcY = 0;
  private emphasis: Emphasis | null = null;
  private letterScale = 1;
  /** The block that the letters of the run make, and where it begins. */
  private block: LetterBlock | null = null;
  private blockX = 0;
  /** The line is vertical, and the squares of its letters stand upright. */
  private isUpright = false;
  /** The text stands there only until somebody writes in its place, and isn't painted. */
  private isLeftOut = false;
  /**
   * Tells whether alpha holds the value to go back to.
   */
  private isPale = false;
  /** How letters are painted otherwise. */
  private alpha: number | undefined = undefined;
  /**
   * It calls handleBidiFlow of this object, possibly long after the element was added, so a piece
   * has to carry all it needs.
   */
  bidiFlow = new BidiFlow<Piece>(this);
  /** The letters so far of a run with effects: they are painted together. */
  private lit: LitLetters | null = null;

  constructor(drawState: ParagraphDrawState) {
    this.drawState = drawState;
  }

  /**
   * The shared state must know the paragraph already, as the ground colour is asked of it here.
   */
  init(paragraph: Paragraph, graphics: CGraphicsBase): void {
    this.Paragraph = paragraph;
    this.Graphics = graphics;
    this.Theme = paragraph.Get_Theme();
    this.ColorMap = paragraph.Get_ColorMap();
    this.BgColor = this.drawState.getBgColor();
    this.isUpright = paragraph.Parent?.hasUprightLetters?.() ?? false;
    this.run = null;
  }

  /**
   * Fields may have begun on an earlier page, so the stack is brought to where it stands at the
   * start of this one.
   */
  resetPage(page: number): void {
    this.Page = page;
    this.complexFields.resetPage(this.Paragraph, page);
  }

  private isOnScreen(): boolean {
    return !this.Graphics.isPdf() && !this.Graphics.isPrintMode;
  }

  /** Formatting marks are shown on this renderer. */
  showsMarks(): boolean {
    return editor?.ShowParaMarks === true && this.isOnScreen();
  }

  /**
   * Line has to be right before this call, since the flow is begun for that line and range. The
   * run is forgotten because other passes may have used the same graphics in between.
   */
  beginRange(range: number, x: number, y: number, top: number, bottom: number): void {
    this.Range = range;
    this.X = x;
    this.Y = y;
    this.BaseLine = y;
    this.LineTop = top;
    this.LineBottom = bottom;
    this.run = null;
    this.Paragraph.beginBidiFlow(this.bidiFlow, this.Line, range);
  }

  endRange(): void {
    // The flow gives out its last pieces first, and these may still add letters to the group. The
    // group is painted next, while the paleness of its run is in force, and only then does the
    // transparency go back.
    this.bidiFlow.end();
    this.paintLit();
    this.setPale(false);
  }

  /** Takes an element in the order of the text. */
  handleRunElement(element: CRunElementBase, run: ParaRun): void {
    // An element that the field stack turns down is neither drawn nor given any room.
    if (!this.complexFields.checkRunElement(element)) return;
    // Anchored drawings have their own place on the page and take no room in the line.
    if (element.IsDrawing() && !element.IsInline()) return;
    this.bidiFlow.add([element, run], element.getBidiType(), element.GetCodePoint());
  }

  handleBidiFlow(piece: Piece, direction: number): void {
    // A staged letter is handed over as a function that paints it, together with its box, in place
    // of being painted here.
    const stage = this.Graphics.stagedLetters?.get(piece[0]);
    if (!stage) {
      this.drawPiece(piece, direction);
      return;
    }
    // A letter that comes by itself is painted by itself, in its own look.
    this.paintLit();
    // Makes drawPiece set the look inside the stage, even when the letter before it was of the
    // same run.
    this.run = null;
    // The corner is read before drawing, because drawPiece moves X. With a line from 20 to 26 the
    // box is 6 high, whatever the size of the letter.
    const { X: x, LineTop: y, LineBottom } = this;
    stage(
      () => {
        this.drawPiece(piece, direction);
        this.paintLit();
      },
      { x, y, w: piece[0].GetWidthVisible(), h: LineBottom - y },
    );
    // The stage may have left other settings on the graphics, so the next letter sets its look
    // again.
    this.run = null;
  }

  private drawPiece([element, run]: Piece, direction: number): void {
    // This comes before the test for hidden elements, because isLeftOut is worked out there for
    // the run of this very element.
    this.handleRun(element.getLookRun(run));
    // What isn't shown keeps its room, so the text around it stays where the layout has put it.
    if (this.isLeftOut || this.Graphics.hiddenParts?.has(element)) {
      this.SkipDraw(element);
      return;
    }
    switch (element.Type) {
      case para_Text:
        this.handleText(element as CRunText, direction);
        break;
      case para_Drawing:
        this.handleDrawing(element as ParaDrawing);
        break;
      case para_End:
        this.handleParagraphMark(element as CRunParagraphMark);
        break;
      default:
        this.handleRegularElement(element);
    }
  }

  /** Brings the look of a run into force, once for all its elements. */
  private handleRun(run: ParaRun): void {
    // Leaving early is more than a saving: going on would paint the group after each letter and
    // begin the block of the run anew at every one.
    if (run === this.run) return;
    // Gathered letters read the letter scale and the review colour when they are painted, so they
    // have to go out before those change to the values of the new run.
    this.paintLit();
    this.run = run;
    const textPr = run.Get_CompiledPr(false);
    this.textPr = textPr;
    // Nothing but an explicit false leaves these texts out; when the setting is undefined, or
    // there is no document, they are painted.
    this.isLeftOut =
      this.Paragraph.LogicDocument?.ForceDrawPlaceHolders === false && run.GetParentContentControls().some(isOpenField);
    this.yOffset = run.getYOffset();
    // Both factors work together: a scale of 0.9 on a run pressed to 0.8 gives 0.72. A run that
    // isn't pressed counts as 1.
    this.letterScale = letterScaleOf(textPr) * (run.pressed ?? 1);
    this.block = letterBlockOf(run.Content, textPr);
    // The places of the letters in a block are relative to this point, which is where the first
    // drawn element of the run stands.
    this.blockX = this.X;
    this.emphasis = this.Graphics.isTextDrawer() ? null : emphasisOf(textPr);
    // This has to precede litLettersOf, which takes its colour from the review colour set here;
    // calcY must be known by then too, as the group keeps its baseline.
    this.updateGraphicsState(textPr, run);
    this.calcY = this.calculateY(textPr);
    this.lit = this.litLettersOf(textPr, run);
    // A run that stands directly in the paragraph is in no form, so the form is looked for only in
    // deeper ones.
    this.setPale(run.Parent !== this.Paragraph && run.GetParentForm()?.IsPlaceHolder() === true);
  }

  /** What a form asks for is paler than what somebody has written. */
  private setPale(isPale: boolean): void {
    // Without this test a second call with true would store the pale value as the one to go back
    // to, and the text after the form would stay pale.
    if (isPale === this.isPale) return;
    this.isPale = isPale;
    if (isPale) this.alpha = this.Graphics.textAlpha;
    // The stored value may be undefined, and is then given back as such.
    this.Graphics.setTextGlobalAlpha(isPale ? paleness : this.alpha);
  }

  /** Gathers the letters of a run that are painted together. */
  private litLettersOf(textPr: CTextPr, run: ParaRun): LitLetters | null {
    const { Graphics, Theme, ColorMap } = this;
    // On the surface where effects of a drawing are made, its text stands as it is.
    if (Graphics.isTextDrawer() || Graphics.isBoundsChecker() || Graphics.grStateIsUseBaseTransform()) return null;
    const { kept } = textPr;
    // There are three cases: effects that are kept are read, other kept properties may still ask
    // for a plain shadow, and a run that keeps nothing has no effects.
    const effects = hasTextEffects(kept)
      ? KweFormat.pptx_content_loader.ReadTextEffects(kept)
      : kept
        ? plainShadowOf(textPr)
        : null;
    const color = this.colorOf(textPr, run);
    // Text that is written unseen, to be found, needs no shapes.
    const art = Graphics.globalAlpha === 0 ? null : artLookOf(textPr, color);
    // With neither effects nor art there is no group, and handleText paints each letter at once.
    if (!effects && !art) return null;
    // Points become millimetres, so 12 points are about 4.23. A missing size counts as 0.
    const size = (textPr.FontSize ?? 0) * mmPerPoint;
    const context = [Theme, null, null, null, null, ColorMap] as const;
    return new LitLetters(
      effects,
      art && ((graphics, frame, draw) => drawArtLetters(graphics, frame, art, color, Theme, ColorMap, draw)),
      textPr,
      this.calcY - this.yOffset,
      size,
      [...context],
      (graphics) => this.setLook(graphics, textPr, run),
      (graphics, { element, x, grapheme }, y) => this.drawLetter(graphics, element, x, y, textPr, grapheme),
    );
  }

  private paintLit(): void {
    // The group is taken out of the field before it is painted, so calling this again does
    // nothing. Whoever goes on with the same run afterwards sets run to null, so that handleRun
    // begins a new group.
    const { lit } = this;
    this.lit = null;
    lit?.paint(this.Graphics);
  }

  private colorOf(textPr: CTextPr, run: ParaRun | null): [r: number, g: number, b: number, a: number] {
    // The tint is laid over the finished colour, wherever that comes from, tracked changes and
    // links included.
    const own = this.ownColorOf(textPr, run);
    const { textTint } = this.Graphics;
    if (!textTint) return own;
    const { R, G, B, A } = textTint({ R: own[0], G: own[1], B: own[2], A: own[3] });
    return [R, G, B, A];
  }

  private ownColorOf(textPr: CTextPr, run: ParaRun | null): [r: number, g: number, b: number, a: number] {
    // The order of the cases is their rank: tracked change, link, fill, plain colour, automatic
    // colour.
    if (this.reviewColor) return [this.reviewColor.r, this.reviewColor.g, this.reviewColor.b, 255];
    const link = run && drawnLinkColor(run, this.Theme, this.ColorMap);
    if (link) return [link.r, link.g, link.b, 255];
    // A text fill that says "none" gives way to the general fill, just as a missing one does.
    const fill = textPr.TextFill?.isNoFill() ? textPr.Unifill : (textPr.TextFill ?? textPr.Unifill);
    if (fill) {
      fill.check(this.Theme, this.ColorMap);
      const { R, G, B, A } = fill.getRGBAColor();
      // A transparency of 0 is a value of its own and is used; the alpha of the colour serves
      // where none is set.
      return [R, G, B, fill.transparent ?? A];
    }
    const { Color } = textPr;
    if (Color && !Color.Auto) {
      // White is replaced for embossed or imprinted text alone; other white text stays white.
      const isUnseen = Color.r === 255 && Color.g === 255 && Color.b === 255 && isRelief(textPr);
      return isUnseen ? reliefShade : [Color.r, Color.g, Color.b, 255];
    }
    const auto = run?.getAutoColor() ?? new CDocumentColor();
    return [auto.r, auto.g, auto.b, 255];
  }

  /** What somebody has added or removed has the colour of that person. */
  updateGraphicsState(textPr: CTextPr, run: ParaRun | null = this.run, owner: Reviewed | null = run): void {
    // The owner may be an element of an equation, whose change is then shown although its run has
    // none.
    const isTracked = owner !== null && owner.GetReviewType() !== reviewtype_Common;
    // Found before setLook, which reads it through colorOf. A tracked change without a colour
    // falls back to the look of the text.
    this.reviewColor = (isTracked && owner.ReviewInfo?.GetColor()) || null;
    this.setLook(this.Graphics, textPr, run);
  }

  private setLook(graphics: CGraphicsBase, textPr: CTextPr, run: ParaRun | null): void {
    // The graphics are an argument because a group of letters may be painted on another surface
    // than the one of this state.
    graphics.SetTextPr(textPr, this.Theme);
    const [r, g, b, a] = this.colorOf(textPr, run);
    graphics.b_color1(r, g, b, a);
    graphics.p_color(r, g, b, a);
  }

  /** The baseline of text that stands higher or lower than others. */
  private calculateY({ VertAlign, FontSize = 0 }: CTextPr): number {
    // The shift grows with the size of the letters: the factor is applied to about 4.23 mm for
    // text of 12 points.
    const size = FontSize * mmPerPoint;
    if (VertAlign === vertalign_SubScript) return this.Y - size * vaKSub;
    return VertAlign === vertalign_SuperScript ? this.Y - size * vaKSuper : this.Y;
  }

  /** Leaves the room of an element free. */
  private SkipDraw(element: CRunElementBase): void {
    this.X += element.IsParaEnd() ? element.GetWidth() : element.GetWidthVisible();
  }

  private handleText(element: CRunText, direction: number): void {
    // In text that runs from right to left an opening bracket has to look like a closing one, so
    // the shape of its partner is drawn. In other cases undefined leaves the letter its own shape.
    const isMirrored = direction === DIRECTION.R && isPairedBracket(element.GetCodePoint());
    const grapheme = isMirrored ? getPairedBracketGrapheme(element.GetGrapheme()) : undefined;
    // A place in a block goes before effects: such a letter is drawn at once and never joins the
    // group.
    const place = this.block?.places.get(element);
    if (place) this.drawInBlock(element, place, this.block!);
    else if (this.lit) this.lit.add(element, this.X, grapheme);
    else this.drawLetter(this.Graphics, element, this.X, this.calcY - this.yOffset, this.textPr!, grapheme);
    // Letters without width and punctuation get no mark. It is centred on the letter: at X 50 with
    // a width of 4 it stands at 52.
    if (this.emphasis && element.GetWidth() > 0 && !element.IsPunctuation())
      drawEmphasisMark(this.Graphics, this.emphasis, this.X + element.GetWidth() / 2, this.calcY - this.yOffset);
    // X moves for gathered letters too, as the group has only noted where they are to stand.
    this.X += element.GetWidthVisible();
  }

  /** A letter of a block is drawn where it stands there; the first and the last one that is seen with the brackets around. */
  private drawInBlock(element: CRunText, place: CMatrix, block: LetterBlock): void {
    const { Graphics: graphics, blockX } = this;
    const { letters, opening, closing } = block;
    // Blocks follow the raised or lowered baseline of their run, as single letters do.
    const y = this.calcY - this.yOffset;
    const isSeen = (letter: CRunElementBase): boolean => letter.IsText();
    // The brackets are tied to letters that are seen, so each is drawn once, and spaces at the
    // ends of the block don't count.
    if (element === letters.find(isSeen)) opening?.draw(graphics, blockX, y);
    // The matrix belongs to the block and may be used again; moving it without a copy would shift
    // the letter further at each drawing.
    const own = place.CreateDublicate();
    global_MatrixTransformer.TranslateAppend(own, blockX, y);
    // The matrix already holds the whole position, which is why the letter itself is drawn at 0,
    // 0.
    drawThrough(graphics, own, () => {
      if (block.isAcross) element.Draw(0, 0, graphics, this, this.textPr!);
      else this.drawLetter(graphics, element, 0, 0, this.textPr!, undefined);
    });
    // The closing bracket ends where the block does: with blockX 30, a width of 12 and a bracket
    // of 2 it begins at 40.
    if (element === letters.findLast(isSeen)) closing?.draw(graphics, blockX + block.width - closing.width, y);
  }

  private drawLetter(
    graphics: CGraphicsBase,
    element: CRunText,
    x: number,
    y: number,
    textPr: CTextPr,
    grapheme: number | undefined,
  ): void {
    // Standing upright goes before scaling, so the letter scale isn't applied to such a letter.
    if (this.isUpright && standsUpright(element.Value)) {
      const draw = (dx: number, dy: number): void => element.Draw(x + dx, y + dy, graphics, this, textPr, grapheme);
      drawUpright(graphics, element.Value, element.GetFontSize(), x, y, draw);
    } else if (this.letterScale === 1) element.Draw(x, y, graphics, this, textPr, grapheme);
    else drawScaled(graphics, this.letterScale, x, () => element.Draw(x, y, graphics, this, textPr, grapheme));
  }

  /** An equation draws itself. */
  handleParaMath({ Root }: DrawnEquation): void {
    // The equation is given to the flow as a function, so X and the look are those of the moment
    // when the flow reaches it, not of this call.
    this.bidiFlow.addWhole(() => {
      this.paintLit();
      // Otherwise the transparency of a form before the equation would carry over into it.
      this.setPale(false);
      Root.Draw_Elements(this);
      this.X += Root.GetWidth(this.Line, this.Range);
      // The equation has worked on this same state and its graphics, so the look has to be set
      // anew for the text behind it.
      this.run = null;
    });
  }

  /**
   * A gathered group stays open here: such an element is drawn at once, and the letters on both
   * sides of it are still painted together.
   */
  private handleRegularElement(element: CRunElementBase): void {
    element.Draw(this.X, this.calcY - this.yOffset, this.Graphics, this, this.textPr!);
    this.X += element.GetWidthVisible();
  }

  private handleDrawing(drawing: ParaDrawing): void {
    this.paintLit();
    // A drawing stands on the baseline of the line, so it isn't moved by subscript or superscript,
    // though the offset of the run applies.
    drawing.Draw(this.X, this.Y - this.yOffset, this.Graphics, this);
    this.X += drawing.GetWidthVisible();
    // The drawing has set fonts and colours of its own.
    this.run = null;
  }

  private handleParagraphMark(mark: CRunParagraphMark): void {
    const { Paragraph: paragraph } = this;
    // In a fixed form the mark is neither drawn nor given room.
    if (paragraph.IsInFixedForm()) return;
    const width = mark.GetWidthVisible();
    const section = paragraph.Parent?.IsDocument() === true ? paragraph.Get_SectionPr() : null;
    const { LogicDocument: document } = paragraph;
    if (section && document?.getEndMarkOf) {
      // What is left of the line up to the limit of the page, or of the paragraph if the page has
      // none: with a limit of 180 and X at 60 it is 120.
      const rest = (paragraph.Pages[this.Page]?.XLimit ?? paragraph.XLimit) - this.X;
      // Its font is loaded for nobody who doesn't see it.
      if (this.showsMarks())
        drawSectionEnd(this.Graphics, this.X, this.Y - this.yOffset, rest, document.getEndMarkOf(section));
      this.run = null;
    } else if (document && (this.showsMarks() || (this.reviewColor && this.isOnScreen()))) {
      // The mark has formatting of its own, which may differ from that of the run that holds it,
      // so colour and baseline are worked out again for it.
      const textPr = this.Graphics.isTextDrawer() ? this.textPr! : paragraph.GetParaEndCompiledPr();
      this.updateGraphicsState(textPr);
      mark.Draw(this.X, this.calculateY(textPr) - this.yOffset, this.Graphics, this);
      this.run = null;
    }
    // The room is taken whether or not the mark was shown.
    this.X += width;
  }
}
