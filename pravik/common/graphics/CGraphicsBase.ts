import type { PrintField } from '../base/codes/printCommands.ts';
import type { RGBA } from '../format/colors/FormatRGBAColor.ts';
import type { EffectTime } from '../shapes/effects/effectBudget.ts';
import { CGrState } from './CGrState.ts';
import { CMatrix } from './CMatrix.ts';
import { type LineDrawingRule, RendererType } from './constants.ts';
import { darkModeCorrectColor2, isDarkOnDark, isPaperOrInk } from './darkMode.ts';
import type { LinkedDocument } from './print/addLink.ts';
import type { PixelPicture } from './print/PackedPixels.ts';
import type {
  BrushGradient,
  CropRect,
  GradientPoints,
  Rect,
  RendererFont,
  RendererFontSlots,
  RendererTextPr,
  RendererTheme,
} from './types.ts';

type ColorSetter = (r: number, g: number, b: number, a: number) => void;
type ColorCorrection = (r: number, g: number, b: number) => readonly [number, number, number] | null;

export interface PolygonPoints {
  Points: readonly { x: number; y: number }[];
}

/** What a canvas shows of a page: where it begins, and how large all of the page is, in pixels. */
export interface PagePart {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** Heights on a page, in millimetres. */
export interface PageBand {
  readonly top: number;
  readonly bottom: number;
}

/**
 * The renderer through which all layout and drawing code paints: on a canvas, into the print stream, into geometry or
 * only to measure. Coordinates are millimetres on a page whose y axis points down, pen widths thousandths of a
 * millimetre, colours four channels of 0 to 255, font sizes points.
 *
 * What stands here draws nothing: a back end fills the operations that it has a use for. Those declared with a question
 * mark exist on some back ends only, and callers ask for them first.
 */
export class CGraphicsBase {
  type: RendererType;
  isDarkMode = false;
  /** How deep in shapes the drawing is; dark mode leaves what lies in shapes alone. */
  shapeDrawCounter = 0;
  /** A form is being drawn: its own shape does not count. */
  isFormDraw = false;
  globalAlpha = 1;
  textAlpha: number | undefined = undefined;
  GrState: CGrState | null = null;
  IsNoDrawingEmptyPlaceholder = false;
  IsDemonstrationMode = false;
  IsThumbnail = false;
  IsDrawSmart = false;
  IsPrintPreview = false;
  isPrintMode = false;
  /** Drawings, paragraphs and letters that a show does not show yet, or no longer. */
  hiddenParts: ReadonlySet<object> | null = null;
  /** Drawings that a show has moved, with the way from where they were made. */
  movedParts: ReadonlyMap<object, CMatrix> | null = null;
  /** How a show paints the drawings, paragraphs and letters that are coming, going or changing. */
  stagedParts: ReadonlyMap<object, (draw: () => void) => void> | null = null;
  /** The same for letters, which say where they stand in their text. */
  stagedLetters: ReadonlyMap<object, (draw: () => void, place: Rect) => void> | null = null;
  /** The color that a show gives to letters in place of their own. */
  textTint: ((color: Readonly<RGBA>) => Readonly<RGBA>) | null = null;
  /** The part of the page, in millimetres from its upper edge, that is painted anew: what lies outside may be left out. */
  band: PageBand | null = null;
  /** Null where the canvas shows all of the page. */
  part: PagePart | null = null;
  /** How many pixels the effects of drawings and letters have taken for this page. */
  effectPixels = 0;
  /** Who can paint the page once more gives its effects little time. */
  effectTime: EffectTime | null = null;

  m_oTransform = new CMatrix();
  m_bIntegerGrid = true;

  constructor(type: RendererType = RendererType.Base, isUseGrState = false) {
    this.type = type;
    if (isUseGrState) {
      this.GrState = new CGrState();
      this.GrState.Parent = this;
    }
  }

  isPdf(): boolean {
    return this.type === RendererType.PDF;
  }

  isBoundsChecker(): boolean {
    return this.type === RendererType.BoundsChecker;
  }

  isTextDrawer(): boolean {
    return this.type === RendererType.TextDrawer;
  }

  // Pen and brush

  p_color(_r: number, _g: number, _b: number, _a: number): void {}
  p_width(_width: number): void {}
  p_dash(_lengths: readonly number[] | null): void {}
  b_color1(_r: number, _g: number, _b: number, _a: number): void {}
  b_color2(_r: number, _g: number, _b: number, _a: number): void {}
  put_brushTexture(_source: string, _mode: number): void {}
  put_BrushGradient(_gradient: BrushGradient, _points: GradientPoints, _transparent?: number | null): void {}
  put_TextureBounds(_x: number, _y: number, _w: number, _h: number): void {}
  put_TextureBoundsEnabled(_isEnabled: boolean): void {}
  put_GlobalAlpha?(isEnabled: boolean, alpha: number): void;
  /** One of `LineJoinType`. */
  p_join?(join: number): void;
  /** One of `c_oKweLineCap`. */
  p_cap?(cap: number): void;
  /** The rectangle of one tile of the texture that was set last. */
  put_TextureTile?(x: number, y: number, w: number, h: number): void;
  /** A hatch in the two brush colours that were set last: a square mask, 0 for the first colour. */
  put_BrushHatch?(mask: Uint8Array): void;

  // Transforms

  transform(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    this.m_oTransform.SetValues(sx, shy, shx, sy, tx, ty);
  }

  transform3(matrix: CMatrix, _isNeedInvert?: boolean): void {
    this.transform(matrix.sx, matrix.shy, matrix.shx, matrix.sy, matrix.tx, matrix.ty);
  }

  CalculateFullTransform(_isInvertNeed?: boolean): void {}

  GetTransform(): CMatrix {
    return this.m_oTransform;
  }

  // Paths

  _s(): void {}
  _e(): void {}
  _m(_x: number, _y: number): void {}
  _l(_x: number, _y: number): void {}
  _c(_x1: number, _y1: number, _x2: number, _y2: number, _x3: number, _y3: number): void {}
  _c2(_x1: number, _y1: number, _x2: number, _y2: number): void {}
  _z(): void {}
  ds(): void {}
  df(): void {}

  // Images

  drawImage(
    _image: string,
    _x: number,
    _y: number,
    _w: number,
    _h: number,
    _alpha?: number,
    _crop?: CropRect | null,
    _nativeImage?: unknown,
  ): void {}

  drawImage2(_image: string, _x: number, _y: number, _w: number, _h: number): void {}

  /** Draws what was painted for a page that becomes a PDF. */
  drawPixels(_picture: PixelPicture, _x: number, _y: number, _w: number, _h: number): void {}

  // Fonts and text

  SetFont(_font: RendererFont): void {}
  SetTextPr(_textPr: RendererTextPr, _theme?: RendererTheme | null): void {}
  SetFontSlot(_slot: number, _sizeFactor?: number): void {}
  SetFontInternal(_name: string, _size: number, _style: number): void {}

  GetTextPr(): RendererTextPr | null {
    return null;
  }

  GetRFonts(): RendererFontSlots | null {
    return null;
  }

  FillText(_x: number, _y: number, _text: string): void {}
  t(_text: string, _x: number, _y: number, _isBounds?: boolean): Rect | null {
    return null;
  }
  FillText2(_x: number, _y: number, _text: string, _cropX: number, _cropW: number): void {}
  t2(_text: string, _x: number, _y: number, _cropX: number, _cropW: number): void {}
  FillTextCode(_x: number, _y: number, _code: number): void {}
  tg(_glyph: number, _x: number, _y: number, _codePoints?: readonly number[] | null): void {}

  setTextGlobalAlpha(alpha: number | undefined): void {
    this.textAlpha = alpha;
  }

  getTextGlobalAlpha(): number | undefined {
    return this.textAlpha;
  }

  CheckUseFonts2?(transform: CMatrix): void;
  UncheckUseFonts2?(): void;

  // Links, on back ends whose pages can be clicked

  /** What knows the places that links of the page lead to, where the editor's document doesn't. */
  linkedDocument: LinkedDocument | null = null;
  AddHyperlink?(x: number, y: number, w: number, h: number, url: string, tooltip?: string): void;
  /** A link to a place in the document: page from 0, position in millimetres. */
  AddPageLink?(x: number, y: number, w: number, h: number, page: number, toX: number, toY: number): void;
  /** What people fill in where the page is read, with the letters that it holds now: they belong to it alone. */
  AddField?(field: PrintField, place: Rect, letters: Iterable<object>): void;

  /** On back ends that are read aloud: the words for what is painted up to the end. */
  StartDescription?(words: string): void;
  EndDescription?(): void;

  // What the drawer that turns text into geometry wants to know of each character

  CheckAddNewPath?(x: number, y: number, element: object): void;
  CheckSpaceDraw?(element: object): void;

  // Commands, state and clip

  Start_Command(_type: number, ..._details: unknown[]): void {}
  End_Command(): void {}

  SaveGrState(): void {
    this.GrState?.SaveGrState();
  }

  RestoreGrState(): void {
    this.GrState?.RestoreGrState();
  }

  AddClipRect(x: number, y: number, w: number, h: number): void {
    this.GrState?.AddClipRect({ x, y, w, h });
  }

  RemoveLastClip(): void {
    this.GrState?.RemoveLastClip();
  }

  RestoreLastClip(): void {
    this.GrState?.RestoreLastClip();
  }

  SetClip(_rect: Rect): void {}
  RemoveClip(): void {}
  StartClipPath(): void {}
  EndClipPath(): void {}

  SetIntegerGrid(isOn: boolean): void {
    this.m_bIntegerGrid = isOn;
  }

  GetIntegerGrid(): boolean {
    return this.m_bIntegerGrid;
  }

  /** Appended to every transform that is given. */
  m_oBaseTransform: CMatrix | null = null;
  private savedBaseTransform: CMatrix | null = null;

  grStateIsUseBaseTransform(): boolean {
    return this.m_oBaseTransform !== null;
  }

  grStateSaveBaseTransform(): void {
    this.savedBaseTransform = this.m_oBaseTransform;
    this.m_oBaseTransform = null;
  }

  grStateRestoreBaseTransform(): void {
    this.m_oBaseTransform = this.savedBaseTransform;
    this.savedBaseTransform = null;
  }

  // Grid lines and rectangles

  /** Learns the border whose lines follow, where a renderer keeps what it draws as borders. */
  SetBorder(_border: object): void {}

  /** The width in millimetres of the thinnest line that can be seen. */
  leastLine(): number {
    return 0;
  }

  drawHorLine(_align: LineDrawingRule, _y: number, _x: number, _r: number, _penW: number): void {}
  drawHorLine2(_align: LineDrawingRule, _y: number, _x: number, _r: number, _penW: number): void {}
  drawVerLine(_align: LineDrawingRule, _x: number, _y: number, _b: number, _penW: number): void {}
  drawHorLineExt(
    align: LineDrawingRule,
    y: number,
    x: number,
    r: number,
    penW: number,
    leftMW: number,
    rightMW: number,
  ): void {
    this.drawHorLine(align, y, x + leftMW, r + rightMW, penW);
  }
  rect(x: number, y: number, w: number, h: number): void {
    this._s();
    this._m(x, y);
    this._l(x + w, y);
    this._l(x + w, y + h);
    this._l(x, y + h);
    this._z();
  }
  TableRect(_x: number, _y: number, _w: number, _h: number): void {}
  DrawEmptyTableLine(_x1: number, _y1: number, _x2: number, _y2: number): void {}
  drawPolygonByRects(
    _rects: readonly { X: number; Y: number; W: number; H: number; Page: number }[],
    _lineWidth: number,
    _shift: number,
  ): void {}

  /**
   * The outline of a rectilinear polygon whose last point repeats the first, inset by `shift` on every edge when its
   * points run clockwise on the page.
   */
  drawPolygon(polygon: PolygonPoints, lineWidth: number, shift: number): void {
    const points = polygon.Points;
    let previous = points.at(-2);
    if (!previous) return;
    let { x, y } = previous;
    let start = { x, y };
    this.p_width(lineWidth * 1000);
    this._s();
    points.forEach((point, index) => {
      if (point.x < previous!.x) y = point.y - shift;
      else if (point.x > previous!.x) y = point.y + shift;
      if (point.y > previous!.y) x = point.x - shift;
      else if (point.y < previous!.y) x = point.x + shift;
      previous = point;
      if (index === 1) {
        start = { x, y };
        this._m(x, y);
      } else if (index > 1) {
        this._l(x, y);
      }
    });
    this._l(start.x, start.y);
    this._z();
    this.ds();
    this._e();
  }

  // Marks of the editor, drawn by the canvas only

  drawFlowAnchor(_x: number, _y: number): void {}
  drawPermissionMark(_x: number, _y: number, _h: number, _isStart: boolean, _isActive?: boolean): void {}
  drawCommentMark(_x: number, _y: number, _h: number, _isStart: boolean): void {}
  drawCommentArea?(x: number, y: number, w: number, h: number): void;
  DrawPresentationComment?(type: number, x: number, y: number, w: number, h: number): void;
  DrawFootnoteRect?(x: number, y: number, w: number, h: number): void;
  drawCustomRange?(...range: unknown[]): void;
  DrawLockObjectRect?(lockType: number, x: number, y: number, w: number, h: number): void;
  /** Rectangles are drawn as other outlines are, not on whole pixels. */
  bDrawRectWithLines = false;
  AddSmartRect?(x: number, y: number, w: number, h: number, strokeWidth: number): void;

  // Dark mode: one of three switches wraps the colour setters, once and for the renderer's life.

  declare p_color_old: ColorSetter;
  declare b_color1_old: ColorSetter;
  declare b_color2_old: ColorSetter;

  private wrapColorSetters(correct: ColorCorrection): void {
    this.isDarkMode = true;
    const wrap =
      (setter: ColorSetter): ColorSetter =>
      (r, g, b, a) => {
        const [red, green, blue] = (this.isDarkMode && correct(r, g, b)) || [r, g, b];
        setter.call(this, red, green, blue, a);
      };
    this.p_color_old = this.p_color;
    this.b_color1_old = this.b_color1;
    this.b_color2_old = this.b_color2;
    this.p_color = wrap(this.p_color_old);
    this.b_color1 = wrap(this.b_color1_old);
    this.b_color2 = wrap(this.b_color2_old);
  }

  private isOutsideShapes(): boolean {
    return this.shapeDrawCounter === 0 || (this.shapeDrawCounter === 1 && this.isFormDraw);
  }

  _darkModeCheckColor(r: number, g: number, b: number): boolean {
    return isPaperOrInk(r, g, b);
  }

  _darkModeCheckColor2(r: number, g: number, b: number): boolean {
    return isDarkOnDark(r, g, b);
  }

  _darkMode1(): void {
    this.wrapColorSetters((r, g, b) => (this._darkModeCheckColor(r, g, b) ? [255 - r, 255 - g, 255 - b] : null));
  }

  _darkMode2(): void {
    this.wrapColorSetters((r, g, b) =>
      this.isOutsideShapes() && this._darkModeCheckColor2(r, g, b) ? [255 - r, 255 - g, 255 - b] : null,
    );
  }

  _darkMode3(): void {
    this.wrapColorSetters((r, g, b) => {
      if (!this.isOutsideShapes()) return null;
      const { R, G, B } = darkModeCorrectColor2(r, g, b);
      return [R, G, B];
    });
  }
}
