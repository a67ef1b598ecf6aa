import { KweBrowser } from '../../base/browser.ts';
import { c_oKweFill, LineEndType, LineJoinType, patternNames } from '../../base/codes/drawing.ts';
import { MetaTextureMode } from '../../base/codes/printCommands.ts';
import { editor, g_image_loader } from '../../base/globals.ts';
import { translateManager } from '../../base/translateManager.ts';
import { emuPerMM } from '../../base/units.ts';
import type { FormatRGBAColor } from '../../format/colors/FormatRGBAColor.ts';
import { applyPictureEffects, pictureLook } from '../../format/effects/pictureEffects.ts';
import type { CBlipFill, CBlipFillTile } from '../../format/fills/CBlipFill.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CGradFill, CPattFill } from '../../format/fills/fillKinds.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import type { CBrush, CPen } from '../../graphics/CPen.ts';
import { RendererType } from '../../graphics/constants.ts';
import { PathEdges } from '../../graphics/PathEdges.ts';
import { ImageLoadStatus } from '../../images/CGlobalImageLoader.ts';
import { changedPicture } from '../../images/changedPictures.ts';
import { isElsewhere } from '../../images/linkedPictures.ts';
import { loadedPicture } from '../../images/loadedPicture.ts';
import type { PathPainter, PathTracer } from '../geometry/painter.ts';
import { GetHatchBrush } from './CHatchBrush.ts';
import { pathsBeside, strandsOfLine } from './compoundLines.ts';
import { dashesOf } from './dashPatterns.ts';
import { type Box, brushGradient, gradientParts } from './gradients.ts';
import { global_hatch_data, global_hatch_offsets, HATCH_TX_SIZE } from './hatchData.ts';
import { DrawLineEnd, markCut, markSize } from './lineEnds.ts';
import { PathRecord } from './PathRecord.ts';
import { drawPictureFrame, pictureOfFrame } from './pictureFrame.ts';
import { tileBox } from './tiles.ts';

/** What the painter asks of a renderer beyond what all of them share. */
interface ShapeRenderer extends CGraphicsBase {
  save?(): void;
  clip?(): void;
  restore?(): void;
  GetPen?(): CPen | null;
  GetBrush?(): CBrush | null;
  m_oPen?: CPen | null;
  m_oBrush?: CBrush | null;
  m_oContext?: CanvasRenderingContext2D;
  AutoCheckLineWidth?: boolean;
  CorrectBounds2?(): void;
}

/** What is painted: a drawing, a recorded piece of text, or a bundle of pen, brush and geometry. */
export interface PaintedObject {
  brush?: CUniFill | null;
  pen?: CLn | null;
  extX?: number;
  extY?: number;
  /** Over which pictures and gradients spread, where that isn't the outline. */
  fillBox?: Box | null;
  TransformMatrix?: CMatrix | null;
  transform?: CMatrix | null;
  /** A picture of its own, which always turns with its frame. */
  isPicture?: boolean;
  isShadowSp?: boolean | (() => boolean);
  parent?: { docPr?: { descr: string | null } } | null;
  getDescription?(): string;
  draw?(painter: CShapeDrawer): void;
}

/** What replays itself into the painter. */
export interface PaintedGeometry {
  draw(painter: PathPainter): void;
  check_bounds?(tracer: PathTracer): void;
  preset?: string | null;
}

interface TransitionFill {
  IsTransitionTextures?: boolean;
  canvas1: CanvasImageSource;
  alpha1: number;
  canvas2: CanvasImageSource;
  alpha2: number;
}

/** The width in EMU of a pen that names none: a point. */
const defaultPen = 12_700;
/** The dashes of a line without a width are those of one of this width, in millimetres. */
const thinnestDash = 0.25;

/** The fill modes of paths that shade the fill: towards white or black, and by how much. */
const shadings: Record<string, readonly [channel: number, share: number] | undefined> = {
  lighten: [255, 0.4],
  lightenLess: [255, 0.2],
  darken: [0, 0.4],
  darkenLess: [0, 0.2],
};

/** Whether it has several colours, which spread over the whole drawing. */
const isColorful = (fill: CUniFill | null | undefined): boolean =>
  fill?.type === c_oKweFill.FILL_TYPE_GRAD || fill?.type === c_oKweFill.FILL_TYPE_PATT;

const wholeLine = [{ middle: 0, width: 1 }];

const joins: Record<number, CanvasLineJoin> = {
  [LineJoinType.Round]: 'round',
  [LineJoinType.Bevel]: 'bevel',
  [LineJoinType.Miter]: 'miter',
  [LineJoinType.Empty]: 'miter',
};

/** The words that stand for a drawing. In a text document its place in the text has them. */
const descriptionOf = (object: PaintedObject | null): string =>
  object?.getDescription?.() || (object?.parent?.docPr?.descr ?? '');

/** The address of a picture, changed as its effects say. */
function sourceOf({ RasterImageId, Effects }: CBlipFill): string {
  const source = g_image_loader.getFullImageSrc2(RasterImageId ?? '');
  const look = Effects?.length ? pictureLook(Effects) : '';
  return look ? changedPicture(source, look, (pixels) => applyPictureEffects(pixels, Effects)) : source;
}

/**
 * Paints one geometry with one fill and one outline on any renderer. The geometry replays its paths into the painter and
 * asks it to fill and stroke each; the painter turns fill and line records into what renderers know.
 */
export class CShapeDrawer implements PathPainter {
  Shape: PaintedObject | null = null;
  Graphics: ShapeRenderer | null = null;
  UniFill: CUniFill | null = null;
  Ln: CLn | null = null;
  Transform: CMatrix | null = null;
  bIsTexture = false;
  bIsNoFillAttack = false;
  bIsNoStrokeAttack = false;
  /** Lines are snapped to the pixel grid. */
  bDrawSmartAttack = false;
  bIsNoSmartAttack = false;
  FillUniColor: FormatRGBAColor | null = null;
  StrokeUniColor: FormatRGBAColor | null = null;
  StrokeWidth = 0;
  min_x = 65_535;
  min_y = 65_535;
  max_x = -65_535;
  max_y = -65_535;
  OldLineJoin: CanvasLineJoin | null = null;
  IsArrowsDrawing = false;
  IsCurrentPathCanArrows = true;
  bIsCheckBounds = false;
  IsRectShape = false;
  private readonly path = new PathRecord();
  private readonly edges = new PathEdges((x, y) => this.CheckPoint(x, y));

  Clear(): void {
    const { Shape, Graphics, bDrawSmartAttack, edges } = this;
    Object.assign(this, new CShapeDrawer(), { Shape, Graphics, bDrawSmartAttack, edges });
  }

  CheckPoint(x: number, y: number): void {
    this.min_x = Math.min(this.min_x, x);
    this.min_y = Math.min(this.min_y, y);
    this.max_x = Math.max(this.max_x, x);
    this.max_y = Math.max(this.max_y, y);
  }

  private get box(): Box {
    return { x: this.min_x, y: this.min_y, w: this.max_x - this.min_x, h: this.max_y - this.min_y };
  }

  isPdf(): boolean {
    return this.Graphics?.isPdf() ?? false;
  }

  // Set-up

  fromShape(object: PaintedObject & PaintedGeometry, renderer: CGraphicsBase): void {
    this.fromShape2(object, renderer, object);
  }

  fromShape2(object: PaintedObject, renderer: CGraphicsBase, geometry?: PaintedGeometry | null): void {
    this.Shape = object;
    this.Graphics = renderer;
    this.UniFill = object.brush ?? null;
    this.Ln = object.pen ?? null;
    this.Transform = object.TransformMatrix ?? object.transform ?? renderer.m_oTransform;
    this.IsRectShape = !geometry || geometry.preset === 'rect';
    this.setUpFill();
    this.setUpStroke();
    if (this.needsBox()) this.measure(geometry);
  }

  private setUpFill(): void {
    const fill = this.UniFill?.fill;
    this.bIsTexture = fill?.type === c_oKweFill.FILL_TYPE_BLIP;
    this.bIsNoFillAttack =
      !fill ||
      fill.type === c_oKweFill.FILL_TYPE_NOFILL ||
      fill.type === c_oKweFill.FILL_TYPE_GRP ||
      (fill.type === c_oKweFill.FILL_TYPE_BLIP && !fill.RasterImageId && !this.isTransition());
    this.FillUniColor = this.UniFill?.getRGBAColor() ?? null;
  }

  private setUpStroke(): void {
    const { Ln, Graphics } = this;
    const lineFill = Ln?.Fill;
    // A line of no width is the thinnest that can be seen: many programs write their plain lines so.
    this.bIsNoStrokeAttack = !lineFill?.fill || lineFill.type === c_oKweFill.FILL_TYPE_NOFILL;
    if (this.bIsNoStrokeAttack || !Ln || !lineFill) return;
    this.StrokeUniColor = lineFill.getRGBAColor();
    this.bIsNoStrokeAttack = this.lineOpacity === 0;
    if (this.bIsNoStrokeAttack) return;
    this.StrokeWidth = (Ln.w ?? defaultPen) / emuPerMM;
    Graphics!.p_width(this.StrokeWidth * 1000);
    Graphics!.p_cap?.(Ln.cap ?? 0);
    if (Ln.Join) {
      this.OldLineJoin = Graphics!.m_oContext?.lineJoin ?? null;
      Graphics!.p_join?.(Ln.Join.type ?? LineJoinType.Miter);
    }
    this.CheckDash();
  }

  private needsBox(): boolean {
    return this.bIsTexture || isColorful(this.UniFill) || isColorful(this.Ln?.Fill);
  }

  /** Finds the extent of the geometry, over which pictures and gradients spread. */
  private measure(geometry?: PaintedGeometry | null): void {
    const { fillBox } = this.Shape ?? {};
    if (fillBox) {
      this.CheckPoint(fillBox.x, fillBox.y);
      this.CheckPoint(fillBox.x + fillBox.w, fillBox.y + fillBox.h);
      return;
    }
    if (geometry?.check_bounds) {
      const { bIsCheckBounds } = this;
      this.bIsCheckBounds = true;
      geometry.check_bounds(this);
      this.bIsCheckBounds = bIsCheckBounds;
    }
    if (this.min_x <= this.max_x) return;
    this.CheckPoint(0, 0);
    this.CheckPoint(this.Shape?.extX ?? 0, this.Shape?.extY ?? 0);
  }

  /** Gives the renderer the dash pattern of the outline. */
  CheckDash(): void {
    const { Graphics, StrokeWidth } = this;
    const preset = dashesOf(this.Ln?.prstDash, this.Ln?.cap);
    if (preset) Graphics?.p_dash(preset.map((length) => length * (StrokeWidth || thinnestDash)));
    else if (this.isPdf()) Graphics?.p_dash(null);
  }

  // Painting

  draw(geometry?: PaintedGeometry | null): void {
    const { Graphics } = this;
    if (!Graphics || (this.bIsNoFillAttack && this.bIsNoStrokeAttack)) return;
    const hasBounds = this.isPdf() && this.needsBox();
    if (hasBounds) {
      const { x, y, w, h } = this.box;
      Graphics.put_TextureBoundsEnabled(true);
      Graphics.put_TextureBounds(x, y, w, h);
    }
    const isSnapped = this.bDrawSmartAttack && !this.bIsNoSmartAttack && this.canSnap();
    if (isSnapped) this.startPixels(Graphics);
    if (geometry) {
      geometry.draw(this);
    } else {
      const { extX = 0, extY = 0 } = this.Shape ?? {};
      this._s();
      this._m(0, 0);
      this._l(extX, 0);
      this._l(extX, extY);
      this._l(0, extY);
      this._z();
      this.drawFillStroke(true, 'norm', !this.bIsNoStrokeAttack);
      this._e();
    }
    if (isSnapped) Graphics.SetIntegerGrid(false);
    if (hasBounds) Graphics.put_TextureBoundsEnabled(false);
    if (Graphics.isBoundsChecker() && Graphics.AutoCheckLineWidth) Graphics.CorrectBounds2?.();
    Graphics.p_dash(null);
  }

  /** From here on, lines lie on the pixels of the renderer, in which it counts their dashes, too. */
  private startPixels(renderer: CGraphicsBase): void {
    const { StrokeWidth } = this;
    renderer.SetIntegerGrid(true);
    renderer.p_width(StrokeWidth * 1000);
    const pixels = (StrokeWidth || thinnestDash) / renderer.leastLine();
    const preset = dashesOf(this.Ln?.prstDash, this.Ln?.cap);
    if (preset) renderer.p_dash(preset.map((length) => Math.max(1, Math.round(length * pixels))));
  }

  /** Whether the renderer has pixels, and the drawing stands upright on them. */
  private canSnap(): boolean {
    const { Graphics } = this;
    return (
      Graphics!.type === RendererType.Drawer && !Graphics!.GetIntegerGrid() && Graphics!.m_oTransform.IsIdentity2()
    );
  }

  // Path operations, for the geometry

  _s(): void {
    if (!this.IsArrowsDrawing) this.path.clear();
    this.Graphics?._s();
  }

  _e(): void {
    this.Graphics?._e();
  }

  _m(x: number, y: number): void {
    if (this.bIsCheckBounds) this.edges.point(x, y);
    else this.record()?.move(x, y);
    if (this.passesOn()) this.Graphics!._m(x, y);
  }

  _l(x: number, y: number): void {
    if (this.bIsCheckBounds) this.edges.point(x, y);
    else this.record()?.line(x, y);
    if (this.passesOn()) this.Graphics!._l(x, y);
  }

  _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    if (this.bIsCheckBounds) this.edges.curve(x1, y1, x2, y2, x3, y3);
    else this.record()?.curve(x1, y1, x2, y2, x3, y3);
    if (this.passesOn()) this.Graphics!._c(x1, y1, x2, y2, x3, y3);
  }

  _c2(x1: number, y1: number, x2: number, y2: number): void {
    if (this.bIsCheckBounds) {
      this.edges.bow(x1, y1, x2, y2);
    } else {
      const from = this.record()?.end(true);
      const third = (end: number, control: number): number => end + (2 / 3) * (control - end);
      if (from) this.path.curve(third(from.x, x1), third(from.y, y1), third(x2, x1), third(y2, y1), x2, y2);
    }
    if (this.passesOn()) this.Graphics!._c2(x1, y1, x2, y2);
  }

  _z(): void {
    this.record()?.close();
    if (this.passesOn()) this.Graphics!._z();
  }

  /** The record of the path, when it is needed again: for marks at its ends, lines beside it, or behind a gradient. */
  private record(): PathRecord | null {
    const isNeeded =
      this.hasLineEnds() ||
      this.UniFill?.type === c_oKweFill.FILL_TYPE_GRAD ||
      isColorful(this.Ln?.Fill) ||
      strandsOfLine(this.Ln?.cmpd) ||
      this.staysUpright();
    return !this.IsArrowsDrawing && isNeeded ? this.path : null;
  }

  /** While an extent is collected only a bounds checker hears of the path. */
  private passesOn(): boolean {
    return Boolean(this.Graphics) && (!this.bIsCheckBounds || this.Graphics!.isBoundsChecker());
  }

  // Fill and stroke

  drawFillStroke(isFill: boolean, fillMode: string, isStroke: boolean): void {
    if (this.bIsCheckBounds) return;
    if (isFill && fillMode !== 'none' && !this.bIsNoFillAttack) this.fill(fillMode);
    if (isStroke && !this.bIsNoStrokeAttack) this.ds();
  }

  private get opacity(): number {
    return this.UniFill?.transparent ?? 255;
  }

  private fill(fillMode: string): void {
    const renderer = this.Graphics!;
    const fill = this.UniFill!.fill!;
    switch (fill.type) {
      case c_oKweFill.FILL_TYPE_SOLID: {
        const { R, G, B, A } = this.FillUniColor!;
        const [towards, share] = shadings[fillMode] ?? [0, 0];
        const shade = (channel: number): number => Math.round(channel * (1 - share) + towards * share);
        renderer.b_color1(shade(R), shade(G), shade(B), (A * this.opacity) / 255);
        renderer.df();
        return;
      }
      case c_oKweFill.FILL_TYPE_GRAD:
        this.fillGradient(fill as CGradFill);
        break;
      case c_oKweFill.FILL_TYPE_PATT:
        this.fillPattern(fill as CPattFill);
        break;
      case c_oKweFill.FILL_TYPE_BLIP:
        this.drawBlipFill();
        break;
    }
    const shading = shadings[fillMode];
    if (!shading) return;
    const [channel, share] = shading;
    renderer.b_color1(channel, channel, channel, share * this.opacity);
    renderer.df();
  }

  private fillGradient(gradient: CGradFill): void {
    const renderer = this.Graphics!;
    const colors = brushGradient(gradient, this.opacity);
    if (colors.colors.length === 0) return;
    const isOpaque = colors.colors.every(({ color }) => color.RGBA.A === 255);
    const parts = gradientParts(gradient, this.box, this.Transform, isOpaque);
    if (parts.length === 1 && !parts[0]!.corners) {
      renderer.put_BrushGradient(colors, parts[0]!.points);
      renderer.df();
      return;
    }
    // Each side has its own brush: the whole is clipped to the path.
    renderer.save?.();
    renderer.clip?.();
    if (isOpaque) {
      const { R, G, B, A } = colors.colors[0]!.color.RGBA;
      renderer.b_color1(R, G, B, A);
      renderer.df();
    }
    for (const { points, corners } of parts) {
      renderer.put_BrushGradient(colors, points);
      renderer._s();
      corners!.forEach(([x, y], index) => {
        if (index === 0) renderer._m(x, y);
        else renderer._l(x, y);
      });
      renderer._z();
      renderer.df();
    }
    renderer.restore?.();
    renderer._s();
    this.path.replay(renderer);
  }

  private fillPattern({ ftype, fgClr, bgClr }: CPattFill): void {
    const renderer = this.Graphics!;
    const name = patternNames[ftype ?? 0] ?? 'cross';
    const front = { R: 0, G: 0, B: 0, A: 255, ...fgClr?.RGBA };
    const back = { R: 255, G: 255, B: 255, A: 255, ...bgClr?.RGBA };
    front.A = (front.A * this.opacity) / 255;
    back.A = (back.A * this.opacity) / 255;
    if (renderer.put_BrushHatch) {
      renderer.b_color1(front.R, front.G, front.B, front.A);
      renderer.b_color2(back.R, back.G, back.B, back.A);
      const size = HATCH_TX_SIZE * HATCH_TX_SIZE;
      const start = (global_hatch_offsets[name] ?? 0) * size;
      renderer.put_BrushHatch(global_hatch_data.subarray(start, start + size));
      renderer.df();
      return;
    }
    const { Canvas } = GetHatchBrush(name, front, back);
    const context = renderer.m_oContext;
    const pattern = Canvas && context?.createPattern(Canvas, 'repeat');
    if (!pattern) return;
    // A pixel of the pattern is one of the page, whatever the shape's transform: those of a phone's screen are too small.
    const pixel = Math.max(1, Math.round(KweBrowser.retinaPixelRatio));
    pattern.setTransform(context!.getTransform().inverse().scale(pixel));
    context!.fillStyle = pattern;
    (renderer as { forgetStyles?(): void }).forgetStyles?.();
    const { imageSmoothingEnabled } = context!;
    context!.imageSmoothingEnabled = false;
    renderer.df();
    context!.imageSmoothingEnabled = imageSmoothingEnabled;
  }

  private isTransition(): boolean {
    return Boolean((this.UniFill?.fill as TransitionFill | undefined)?.IsTransitionTextures);
  }

  /** The pass of a picture fill, on the path just built. A picture that is not there yet is painted later. */
  drawBlipFill(): void {
    const renderer = this.Graphics;
    const blip = this.UniFill?.fill as (CBlipFill & TransitionFill) | undefined;
    if (!renderer || !blip) return;
    const isTransition = this.isTransition();
    const record = g_image_loader?.findShown(sourceOf(blip));
    // One that its server lets nobody read can be shown, and no PDF can hold it.
    const isShownOnly = this.isPdf() && record?.ready && isElsewhere(record.src);
    if (!isTransition && (!record?.ready || isShownOnly)) {
      const isLinked = record?.isLinked || isShownOnly;
      if (isLinked || record?.Status === ImageLoadStatus.Complete)
        this.drawPictureFrame(isLinked ? 'linked picture' : 'This picture cannot be shown.');
      return;
    }
    renderer.save?.();
    renderer.clip?.();
    const isUpright = this.staysUpright();
    if (isUpright) this.drawUpright(blip);
    else if (blip.tile) this.drawBlipFillTile(blip, this.box);
    else if (isTransition) this.drawTransitionTextures(blip.canvas1, blip.alpha1, blip.canvas2, blip.alpha2);
    else this.drawBlipFillStretch(blip, this.box);
    renderer.restore?.();
    if (!isUpright) return;
    renderer._s();
    this.path.replay(renderer);
  }

  /** Whether the shape is turned or mirrored, and the picture that fills it isn't. */
  private staysUpright(): boolean {
    const { fill } = this.UniFill ?? {};
    const isFixed = fill?.type === c_oKweFill.FILL_TYPE_BLIP && (fill as CBlipFill).rotWithShape === false;
    return isFixed && !this.Shape?.isPicture && this.Transform?.IsIdentity2() === false;
  }

  /** The picture covers the upright box around the turned shape, and is seen through that. */
  private drawUpright(blip: CBlipFill): void {
    const renderer = this.Graphics!;
    const turned = this.Transform!;
    const { x, y, w, h } = this.box;
    const corners = [
      [x, y],
      [x + w, y],
      [x + w, y + h],
      [x, y + h],
    ] as const;
    const xs = corners.map(([px, py]) => turned.TransformPointX(px, py));
    const ys = corners.map(([px, py]) => turned.TransformPointY(px, py));
    const [left, top, right, bottom] = [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
    const box = { x: left, y: top, w: right - left, h: bottom - top };
    renderer.transform3(new CMatrix());
    if (blip.tile) {
      renderer._s();
      renderer._m(left, top);
      renderer._l(right, top);
      renderer._l(right, bottom);
      renderer._l(left, bottom);
      renderer._z();
      if (this.isPdf()) renderer.put_TextureBounds(left, top, box.w, box.h);
      this.drawBlipFillTile(blip, box);
    } else this.drawBlipFillStretch(blip, box);
    renderer.transform3(turned);
  }

  /** Stands for a picture that is not to be had: its description, else what is the matter. */
  private drawPictureFrame(matter: string): void {
    const renderer = this.Graphics!;
    const { box } = this;
    const words = descriptionOf(this.Shape).trim() || matter;
    if (this.isPdf()) {
      const picture = pictureOfFrame(box.w, box.h, words);
      if (picture) renderer.drawImage(picture, box.x, box.y, box.w, box.h, this.opacity);
      return;
    }
    const context = renderer.m_oContext;
    if (!context) return;
    const isOnGrid = renderer.m_bIntegerGrid;
    if (isOnGrid) renderer.SetIntegerGrid(false);
    drawPictureFrame(context, box, translateManager.getValue(words));
    if (isOnGrid) renderer.SetIntegerGrid(true);
  }

  /** A picture that was changed has no file: what is printed takes it whole. */
  private addressOf(source: string): string {
    const address = this.isPdf() ? g_image_loader.map_image_index[source]?.src : undefined;
    return address?.startsWith('data:') ? address : source;
  }

  private drawBlipFillStretch(blip: CBlipFill, { x, y, w, h }: Box): void {
    const { srcRect, stretch } = blip;
    const { l = 0, t = 0, r = 100, b = 100 } = stretch?.fillRect ?? {};
    this.Graphics!.drawImage(
      this.addressOf(sourceOf(blip)),
      x + (l * w) / 100,
      y + (t * h) / 100,
      ((r - l) * w) / 100,
      ((b - t) * h) / 100,
      this.opacity,
      srcRect,
    );
  }

  private drawBlipFillTile(blip: CBlipFill, filled: Box): void {
    const renderer = this.Graphics!;
    const { tile } = blip;
    const source = sourceOf(blip);
    // Changed ones may have fewer pixels.
    const image = loadedPicture(blip.RasterImageId!)!;
    const { x, y, w, h } = tileBox(tile as CBlipFillTile, filled, image.naturalWidth, image.naturalHeight);
    const modes = [
      MetaTextureMode.Tile,
      MetaTextureMode.TileFlipX,
      MetaTextureMode.TileFlipY,
      MetaTextureMode.TileFlipXY,
    ];
    const { globalAlpha } = renderer;
    if (this.opacity !== 255) renderer.put_GlobalAlpha?.(true, (globalAlpha * this.opacity) / 255);
    renderer.put_brushTexture(this.addressOf(source), modes[tile!.flip ?? 0]!);
    renderer.put_TextureTile?.(x, y, w, h);
    renderer.df();
    if (this.opacity !== 255) renderer.put_GlobalAlpha?.(true, globalAlpha);
  }

  /** Fades from one picture of a slide to another. */
  drawTransitionTextures(canvas1: CanvasImageSource, alpha1: number, canvas2: CanvasImageSource, alpha2: number): void {
    const context = this.Graphics?.m_oContext;
    if (!context) return;
    const { x, y, w, h } = this.box;
    const { globalAlpha } = context;
    for (const [canvas, alpha] of [
      [canvas1, alpha1],
      [canvas2, alpha2],
    ] as const) {
      context.globalAlpha = alpha;
      this.Graphics!.drawImage('', x, y, w, h, undefined, undefined, canvas);
    }
    context.globalAlpha = globalAlpha;
  }

  /** The stroke pass on the current path, with the marks at its ends. */
  ds(): void {
    const renderer = this.Graphics;
    if (this.bIsNoStrokeAttack || !renderer) return;
    const context = renderer.m_oContext;
    const setsJoin = this.OldLineJoin !== null && !this.IsArrowsDrawing && context;
    if (setsJoin) context.lineJoin = joins[this.Ln?.Join?.type ?? LineJoinType.Miter] ?? 'miter';

    const hasArrows = this.isArrowPresent();
    const { R, G, B } = this.StrokeUniColor!;
    renderer.p_color(R, G, B, this.strokeAlpha(hasArrows));
    const { extX, extY } = this.Shape ?? {};
    if (hasArrows) this.strokeBetweenArrows();
    else if (this.isLineColorful(renderer)) this.fillLine(renderer);
    else if (!this.IsArrowsDrawing && strandsOfLine(this.Ln?.cmpd)) this.strokeStrands(renderer);
    else if (this.isRectOnPixels(renderer)) {
      renderer.AddSmartRect!(0, 0, extX!, extY ?? 0, this.StrokeWidth);
    } else renderer.ds();

    if (setsJoin) context.lineJoin = this.OldLineJoin!;
    if (hasArrows) this.drawArrows(false);
  }

  /** Lines of two or three beside each other. */
  private strokeStrands(renderer: CGraphicsBase): void {
    const { StrokeWidth } = this;
    for (const { middle, width } of strandsOfLine(this.Ln?.cmpd)!) {
      renderer.p_width(width * StrokeWidth * 1000);
      renderer._s();
      for (const { points, isClosed } of pathsBeside(this.path.commands, middle * StrokeWidth)) {
        for (const [index, { x, y }] of points.entries()) index ? renderer._l(x, y) : renderer._m(x, y);
        if (isClosed) renderer._z();
      }
      renderer.ds();
    }
    renderer.p_width(StrokeWidth * 1000);
  }

  private isLineColorful(renderer: CGraphicsBase): boolean {
    const { Ln, StrokeWidth, IsArrowsDrawing } = this;
    const isWhole = StrokeWidth > 0 && !IsArrowsDrawing && !dashesOf(Ln?.prstDash);
    return isWhole && isColorful(Ln?.Fill) && !renderer.isBoundsChecker();
  }

  /** Pens have one colour: a line with several is painted as what lies between its edges. */
  private fillLine(renderer: CGraphicsBase): void {
    const { Ln, StrokeWidth, UniFill } = this;
    renderer._s();
    for (const { middle, width } of strandsOfLine(Ln?.cmpd) ?? wholeLine) {
      const [outer, inner] = [0.5, -0.5].map((edge) =>
        pathsBeside(this.path.commands, (middle + edge * width) * StrokeWidth),
      );
      for (const [index, { points, isClosed }] of outer!.entries()) {
        const back = inner![index]!.points.toReversed();
        for (const ring of isClosed ? [points, back] : [[...points, ...back]]) {
          for (const [at, { x, y }] of ring.entries()) at ? renderer._l(x, y) : renderer._m(x, y);
          renderer._z();
        }
      }
    }
    this.UniFill = Ln!.Fill!;
    this.fill('norm');
    this.UniFill = UniFill;
    renderer._s();
    this.path.replay(renderer);
  }

  private isRectOnPixels(renderer: CGraphicsBase): boolean {
    const isKnown = renderer.AddSmartRect !== undefined && !renderer.bDrawRectWithLines;
    return isKnown && this.IsRectShape && Boolean(this.Shape?.extX) && !this.IsArrowsDrawing;
  }

  /** A line with marks at its ends is opaque: where mark and line overlap it would show twice. */
  private strokeAlpha(hasArrows: boolean): number {
    const isShadow = this.Shape?.isShadowSp;
    const isFree =
      (!hasArrows && !this.IsArrowsDrawing) ||
      Boolean(editor?.isPdfEditor?.()) ||
      (typeof isShadow === 'function' ? isShadow.call(this.Shape) : Boolean(isShadow));
    return isFree ? this.lineOpacity : 255;
  }

  /** That of its fill and that of its colour, which may come from a style. */
  private get lineOpacity(): number {
    return ((this.Ln?.Fill?.transparent ?? 255) * this.StrokeUniColor!.A) / 255;
  }

  private hasLineEnds(): boolean {
    const isMark = (type: number | undefined): boolean => type !== undefined && type !== LineEndType.None;
    return isMark(this.Ln?.headEnd?.type) || isMark(this.Ln?.tailEnd?.type);
  }

  isArrowPresent(): boolean {
    return !this.IsArrowsDrawing && this.IsCurrentPathCanArrows && this.hasLineEnds() && this.path.isOpen;
  }

  /** Strokes the path without the ends that lie under the marks. */
  private strokeBetweenArrows(): void {
    const { Ln, StrokeWidth } = this;
    const renderer = this.Graphics!;
    const [head, tail] = [Ln?.headEnd, Ln?.tailEnd].map((end) =>
      markCut(end?.type, markSize(end?.len, StrokeWidth), StrokeWidth),
    ) as [number, number];
    renderer._s();
    this.path.replayCut(renderer, head, tail);
    renderer.ds();
  }

  drawArrows(_isPrintMode: boolean): void {
    const { Ln, StrokeWidth, path } = this;
    this.IsArrowsDrawing = true;
    this.Graphics!.p_dash(null);
    for (const [end, isTail] of [
      [Ln?.headEnd, false],
      [Ln?.tailEnd, true],
    ] as const) {
      if (!end?.type) continue;
      const length = markSize(end.len, StrokeWidth);
      const tip = path.end(isTail);
      const from = path.back(isTail, length);
      if (!tip || !from) continue;
      DrawLineEnd(tip.x, tip.y, from.x, from.y, end.type, markSize(end.w, StrokeWidth), length, this, new CMatrix());
    }
    this.IsArrowsDrawing = false;
    this.CheckDash();
  }

  /** Fills the current path with the pen's colour. */
  drawStrokeFillStyle(): void {
    const renderer = this.Graphics!;
    const pen = renderer.GetPen?.() ?? renderer.m_oPen;
    const brush = renderer.GetBrush?.() ?? renderer.m_oBrush;
    const color = pen?.Color ?? { ...this.StrokeUniColor!, A: 255 };
    const { R, G, B, A } = { ...(brush?.Color1 ?? color) };
    renderer.b_color1(color.R, color.G, color.B, color.A);
    renderer.df();
    renderer.b_color1(R, G, B, A);
  }
}
