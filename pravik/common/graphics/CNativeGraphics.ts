/*
 * Sends each drawing call to an object supplied by the host, looked up by operation name in
 * `call`; a name the host lacks is skipped and yields undefined. Operations whose arguments need
 * no change are put on the prototype by the loop at the end, while the class body holds those that
 * reshape arguments or also keep state on this side. That state covers sizes, transform, alpha,
 * text properties and fonts per slot. `SetTextPr` stores the fonts that `SetFontSlot` later reads,
 * so it has to run first; until then a slot gives a nameless font of size 10.
 */
import { CGraphicsBase } from './CGraphicsBase.ts';
import type { CMatrix } from './CMatrix.ts';
import { type LineDrawingRule, RendererType } from './constants.ts';
import type {
  BrushGradient,
  CropRect,
  FontReference,
  GradientPoints,
  Rect,
  RendererFont,
  RendererFontSlots,
  RendererTextPr,
  RendererTheme,
  SlotFontReference,
} from './types.ts';

/** The graphics object of a native host. It has an operation for each of the renderer's, under the same name. */
export type NativeGraphicsObject = Record<string, ((...args: unknown[]) => unknown) | undefined>;

/**
 * Globals that a host may define. All are optional, so the class can be constructed where none of
 * them exist.
 */
interface HostWindow {
  CreateEmbedObject?(name: string): NativeGraphicsObject;
  IS_NATIVE_EDITOR?: boolean;
  native?: { GetResourcesForGraphics(): unknown };
}

/**
 * A function and not a shared constant, so that each slot owns its object and a change to one
 * leaves the others alone.
 */
const noFont = (): FontReference => ({ Name: '', Index: -1 });
const orZero = (value: number): number => (Number.isNaN(value) ? 0 : value);

/** Operations that the host draws with the renderer's own arguments. */
const passedOn = [
  'p_color',
  'p_width',
  'p_dash',
  'b_color1',
  'b_color2',
  'put_brushTexture',
  'put_TextureBounds',
  'put_TextureBoundsEnabled',
  '_s',
  '_e',
  '_m',
  '_l',
  '_c2',
  '_z',
  'ds',
  'df',
  'drawImage2',
  'FillText',
  'FillText2',
  'FillTextCode',
  't',
  't2',
  'tg',
  'Start_Command',
  'End_Command',
  'SaveGrState',
  'RestoreGrState',
  'AddClipRect',
  'RemoveClip',
  'StartClipPath',
  'EndClipPath',
  'drawHorLine',
  'drawVerLine',
  'drawHorLineExt',
  'rect',
  'TableRect',
  'DrawEmptyTableLine',
  'drawFlowAnchor',
] as const;

/** The renderer of a host that draws natively: every call goes to the host's graphics object. */
export class CNativeGraphics extends CGraphicsBase {
  Native: NativeGraphicsObject;
  readonly isNativeGraphics = true;
  width = 0;
  height = 0;
  m_dWidthMM = 0;
  m_dHeightMM = 0;
  m_lWidthPix = 0;
  m_lHeightPix = 0;
  m_dDpiX = 96;
  m_dDpiY = 96;
  TextureFillTransformScaleX = 1;
  TextureFillTransformScaleY = 1;
  dash_no_smart: readonly number[] | null = null;
  TextClipRect: object | null = null;
  /** When it is a list, the points drawn off the grid are added to it. */
  ArrayPoints: { x: number; y: number }[] | null = null;
  MaxEpsLine: number | null = null;
  m_oTextPr: RendererTextPr | null = null;
  m_oGrFonts: RendererFontSlots = { Ascii: noFont(), EastAsia: noFont(), HAnsi: noFont(), CS: noFont() };

  constructor(native?: NativeGraphicsObject | null) {
    super(RendererType.NativeDrawer);
    // A given object wins over the host's factory. With neither, the empty object turns the
    // drawing calls into no-ops instead of errors.
    this.Native = native ?? (globalThis as HostWindow).CreateEmbedObject?.('CGraphicsEmbed') ?? {};
  }

  call(name: string, ...args: unknown[]): unknown {
    return this.Native[name]?.(...args);
  }

  /**
   * The fields keep whole pixels while the host receives the sizes as they came: for 800.7 pixels,
   * 800 is stored and 800.7 is passed on. The texture scales are millimetres per stored pixel, so
   * 210 mm over 800 pixels gives 0.2625.
   */
  create(control: unknown, widthPix: number, heightPix: number, widthMM: number, heightMM: number): void {
    this.m_lWidthPix = Math.trunc(widthPix);
    this.m_lHeightPix = Math.trunc(heightPix);
    this.m_dWidthMM = widthMM;
    this.m_dHeightMM = heightMM;
    this.TextureFillTransformScaleX = widthMM / this.m_lWidthPix;
    this.TextureFillTransformScaleY = heightMM / this.m_lHeightPix;
    const host = globalThis as HostWindow;
    // In the native editor the control argument is ignored and the host's own resources are the
    // target.
    const target = host.IS_NATIVE_EDITOR ? host.native?.GetResourcesForGraphics() : control;
    this.call('create', target, widthPix, heightPix, widthMM, heightMM);
  }

  /**
   * Points are stored as the caller gave them, without the current transform. Only `_c` and
   * `drawHorLine2` report here; `_m` and `_l` go straight to the host and add nothing to the list.
   */
  private collect(...points: (readonly [x: number, y: number])[]): void {
    if (this.m_bIntegerGrid || !Array.isArray(this.ArrayPoints)) return;
    for (const [x, y] of points) this.ArrayPoints.push({ x, y });
  }

  override _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    // NaN becomes 0 before both uses, so the host and the list see the same numbers. Infinite
    // values pass unchanged.
    const [a, b, c, d, e, f] = [x1, y1, x2, y2, x3, y3].map(orZero) as [number, number, number, number, number, number];
    this.call('_c', a, b, c, d, e, f);
    // These are the two control points and the end, not points along the curve; the start is not
    // added.
    this.collect([a, b], [c, d], [e, f]);
  }

  override drawHorLine2(align: LineDrawingRule, y: number, x: number, r: number, penW: number): void {
    this.call('drawHorLine2', align, y, x, r, penW);
    // The list gets the ends of two lines that lie two pen widths apart: for y = 10 and penW = 1
    // they are at 9.5 and 11.5.
    const first = y - penW / 2;
    const second = first + 2 * penW;
    this.collect([x, first], [r, first], [x, second], [r, second]);
  }

  override put_BrushGradient(gradient: BrushGradient, points: GradientPoints, transparent?: number | null): void {
    // The host takes one flat list with five numbers for each stop, position first and then the
    // channels, so two stops make ten numbers.
    const stops = gradient.colors.flatMap(({ pos, color: { RGBA } }) => [pos, RGBA.R, RGBA.G, RGBA.B, RGBA.A]);
    const { x0, y0, x1, y1, r0, r1 } = points;
    this.call('put_BrushGradient', stops, transparent, x0, y0, x1, y1, r0, r1);
  }

  /**
   * Switching alpha off stores 1 here, whatever alpha was given, but the host receives both
   * arguments untouched. As a field this belongs to each instance and would hide a prototype
   * method of the same name, so it can't be moved to the list of passed-on names alone.
   */
  override put_GlobalAlpha = (isEnabled: boolean, alpha: number): void => {
    this.globalAlpha = isEnabled ? alpha : 1;
    this.call('put_GlobalAlpha', isEnabled, alpha);
  };

  override transform(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    super.transform(sx, shy, shx, sy, tx, ty);
    this.call('transform', sx, shy, shx, sy, tx, ty);
  }

  override transform3(matrix: CMatrix, isNeedInvert?: boolean): void {
    const { sx, shy, shx, sy, tx, ty } = matrix;
    // The values are copied, so later changes to the caller's matrix have no effect here. The
    // inversion flag concerns the host alone: the stored transform is the matrix as given.
    this.m_oTransform.CopyFrom(matrix);
    this.call('transform3', sx, shy, shx, sy, tx, ty, isNeedInvert);
  }

  override SetIntegerGrid(isOn: boolean): void {
    super.SetIntegerGrid(isOn);
    this.call('SetIntegerGrid', isOn);
  }

  override SetClip({ x, y, w, h }: Rect): void {
    this.call('SetClip', x, y, w, h);
  }

  override drawImage(
    image: string,
    x: number,
    y: number,
    w: number,
    h: number,
    alpha?: number,
    crop?: CropRect | null,
  ): void {
    // Without a crop the host gets six arguments and no empty places; with one, the four edges
    // follow alpha.
    const edges = crop ? [crop.l, crop.t, crop.r, crop.b] : [];
    this.call('drawImage', image, x, y, w, h, alpha, ...edges);
  }

  override SetFont(font: RendererFont): void {
    this.call('SetFont', font.FontFamily.Name, font.FontFamily.Index, font.FontSize, font.Bold, font.Italic);
  }

  override SetFontInternal(name: string, size: number, style: number): void {
    this.call('SetFontInternal', name, size, style);
  }

  /**
   * Nothing is sent to the host here; the result is used when `SetFontSlot` picks a font. Without
   * a theme the slots are the very object in the text properties, so later changes to it show
   * through. With a theme a new object is built and the properties stay unchanged.
   */
  override SetTextPr(textPr: RendererTextPr, theme?: RendererTheme | null): void {
    this.m_oTextPr = textPr;
    if (!theme) {
      this.m_oGrFonts = textPr.RFonts;
      return;
    }
    const resolved = (font?: SlotFontReference | null): FontReference => ({
      Name: theme.themeElements.fontScheme.checkFont(font?.Name),
      Index: -1,
    });
    const { Ascii, EastAsia, HAnsi, CS } = textPr.RFonts;
    this.m_oGrFonts = {
      Ascii: resolved(Ascii),
      EastAsia: resolved(EastAsia),
      HAnsi: resolved(HAnsi),
      CS: resolved(CS),
    };
  }

  override GetTextPr(): RendererTextPr | null {
    return this.m_oTextPr;
  }

  override GetRFonts(): RendererFontSlots {
    return this.m_oGrFonts;
  }

  /** The host numbers the slots from 0: ASCII, East Asian, complex script, high ANSI. */
  override SetFontSlot(slot: number, sizeFactor?: number): void {
    const { m_oGrFonts: fonts, m_oTextPr: textPr } = this;
    const isComplex = slot === 2;
    // A slot number beyond 2, or a slot without a font, falls back to high ANSI.
    const font = [fonts.Ascii, fonts.EastAsia, fonts.CS][slot] ?? fonts.HAnsi;
    // Complex script has its own size, bold and italic. If its size is missing the result is 10,
    // not the ordinary size.
    const size = (isComplex ? textPr?.FontSizeCS : textPr?.FontSize) ?? 10;
    // The index is −1 even if the slot's font carries another one, so the name is what identifies
    // the font. Comparing with true turns missing flags into false.
    this.SetFont({
      FontFamily: { Name: font?.Name ?? '', Index: -1 },
      FontSize: sizeFactor === undefined ? size : size * sizeFactor,
      Bold: (isComplex ? textPr?.BoldCS : textPr?.Bold) === true,
      Italic: (isComplex ? textPr?.ItalicCS : textPr?.Italic) === true,
    });
  }
}

for (const name of passedOn) {
  // Entries on this prototype take precedence over methods inherited from the base class. Without
  // `writable`, assigning a replacement to an instance would throw in a module.
  Object.defineProperty(CNativeGraphics.prototype, name, {
    writable: true,
    // A method and not an arrow function, because `this` has to be the instance whose host object
    // is called.
    value(this: CNativeGraphics, ...args: unknown[]): unknown {
      return this.call(name, ...args);
    },
  });
}
