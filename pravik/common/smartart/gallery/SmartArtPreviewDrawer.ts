/*
 * Draws one gallery section's diagrams into small PNG pictures and hands them to the host in
 * batches. A request first waits for the shared store of drawings; then the timer base class runs
 * the steps: the section's types are queued, each action takes one and draws it or finds it in the
 * cache, and the end of a step sends what has gathered. All pictures are drawn on one canvas, one
 * after another.
 */
import { KweBrowser } from '../../base/browser.ts';
import { CActionOnTimerBase } from '../../base/CActionOnTimerBase.ts';
import { historyitem_type_SmartArt } from '../../base/codes/objectTypes.ts';
import { c_oKweSmartArtSections } from '../../base/codes/smartArtTypes.ts';
import { g_fontManager } from '../../base/globals.ts';
import { makeObject } from '../../base/ids/objectClasses.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { CGraphics } from '../../graphics/canvas/CGraphics.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { CStyleImage } from '../../images/CStyleImage.ts';
import type { CGraphicBounds } from '../../shapes/objects/CGraphicBounds.ts';
import { SmartArt } from '../SmartArt.ts';
import { g_oBinarySmartArts } from './CSmartArtBinCache.ts';

/** The side of a picture, and what it shows in millimetres: a new diagram has some room around it. */
const CANVAS_SIZE = 96;
const SMARTART_PREVIEW_SIZE_MM = 240;
const imageType = 'image/png';
/** What stays free around a small diagram that is enlarged, as a part of its size. */
const freeEdge = 0.1;

/** The picture of a diagram in a section of the gallery. */
export class CSmartArtPreviewInfo {
  private image: CStyleImage | null = null;

  constructor(
    private readonly type: number,
    private readonly section: number,
  ) {}
  kwe_getSmartArtId(): number {
    return this.type;
  }
  kwe_getSectionId(): number {
    return this.section;
  }
  kwe_setImage(image: CStyleImage): void {
    this.image = image;
  }
  /**
   * Null until the drawer has set it, which it does before the entry goes into a batch for the
   * host.
   */
  kwe_getImage(): CStyleImage | null {
    return this.image;
  }
}

interface Host {
  getTheme(): CTheme | null;
  sendEvent(name: string, ...args: unknown[]): void;
}

/**
 * Draws the diagrams that people choose from, a section at a time: "kwe_onAddSmartArtPreview" brings the pictures of some,
 * "kwe_onEndSmartArtPreview" says that all are there.
 */
export class SmartArtPreviewDrawer extends CActionOnTimerBase<[section: number]> {
  /**
   * Only the latest wish counts. If sections 1 and 2 are asked for during one load, the first call
   * to wake takes 2 and leaves null, so the second starts nothing.
   */
  private typeOfSectionLoad: number | null = null;
  private queue: CSmartArtPreviewInfo[] = [];
  private readonly cache = new Map<number, CStyleImage>();
  private imageBuffer: CSmartArtPreviewInfo[] = [];
  private canvas: HTMLCanvasElement | null = null;

  constructor(private readonly host: Host) {
    super();
  }

  override Begin(section: number): void {
    this.typeOfSectionLoad = section;
    void this.beginWhenLoaded();
  }

  private async beginWhenLoaded(): Promise<void> {
    try {
      await g_oBinarySmartArts.checkLoadDrawing();
    } catch (error) {
      console.error(error);
      // The host hears of the end even where no picture could be made.
      this.OnEnd();
      return;
    }
    // Who has asked for another section meanwhile gets that one.
    const section = this.typeOfSectionLoad;
    this.typeOfSectionLoad = null;
    if (section !== null) super.Begin(section);
  }

  protected OnBegin(section: number): void {
    // An unknown section adds nothing. Entries are taken from the end, so of types 4, 5, 6 the
    // last, 6, is drawn first.
    this.queue.push(...(c_oKweSmartArtSections[section] ?? []).map((type) => new CSmartArtPreviewInfo(type, section)));
  }

  protected IsContinue(): boolean {
    return this.queue.length > 0;
  }

  protected DoAction(): void {
    const info = this.queue.pop()!;
    const type = info.kwe_getSmartArtId();
    const known = this.cache.get(type);
    // A type that was drawn before, even for another section, isn't drawn again. Null, where there
    // is no canvas to draw on, isn't kept, so a later request tries anew.
    const image = known ?? ExecuteNoHistory(() => this.createSmartArtPreview(type), null, []);
    if (!image) return;
    this.cache.set(type, image);
    info.kwe_setImage(image);
    this.imageBuffer.push(info);
  }

  protected override OnEndStep(): void {
    if (this.imageBuffer.length) this.host.sendEvent('kwe_onAddSmartArtPreview', this.imageBuffer);
    // A new array, since the host may still hold the one it was sent; emptying that would take its
    // pictures away.
    this.imageBuffer = [];
  }

  protected override OnEnd(): void {
    this.host.sendEvent('kwe_onEndSmartArtPreview');
  }

  private createSmartArtPreview(type: number): CStyleImage | null {
    const graphics = this.getGraphics();
    if (!graphics) return null;
    this.getSmartArt(type).draw(graphics);
    // The pixels have to be read out now, as the next picture uses the same canvas.
    return new CStyleImage(String(type), this.canvas!.toDataURL(imageType, 1));
  }

  private getGraphics(): CGraphics | null {
    if (typeof document === 'undefined') return null;
    this.canvas ??= document.createElement('canvas');
    const { canvas } = this;
    const size = KweBrowser.convertToRetinaValue(CANVAS_SIZE, true);
    // Setting the size also wipes the canvas and resets its context, so nothing of the previous
    // picture remains. The white ground has to come after it.
    canvas.width = size;
    canvas.height = size;
    const context = canvas.getContext('2d');
    if (!context) return null;
    context.fillStyle = '#fff';
    context.fillRect(0, 0, size, size);
    const graphics = new CGraphics();
    graphics.init(context, size, size, SMARTART_PREVIEW_SIZE_MM, SMARTART_PREVIEW_SIZE_MM);
    graphics.m_oFontManager = g_fontManager;
    graphics.transform(1, 0, 0, 1, 0, 0);
    // There are too few pixels for lines of a whole one.
    graphics.bDrawRectWithLines = !KweBrowser.isCustomScalingAbove2();
    return graphics;
  }

  /** The shapes of a diagram as they fit a picture. */
  private getSmartArt(type: number): SmartArt {
    const diagram = makeObject(historyitem_type_SmartArt, SmartArt).fillByPreset(type, true);
    diagram.getContrastDrawing();
    const getParentObjects = () => ({ theme: this.host.getTheme(), slide: null, layout: null, master: null });
    diagram.setParent({ getParentObjects } as never);
    const xfrm = diagram.spPr!.xfrm!;
    xfrm.setOffX(0);
    xfrm.setOffY((SMARTART_PREVIEW_SIZE_MM - (xfrm.extY ?? 0)) / 2);
    diagram.recalculate();
    this.fitSmartArtForPreview(diagram);
    return diagram;
  }

  /** Enlarges a small one and puts it into the middle. */
  private fitSmartArtForPreview(diagram: SmartArt): void {
    const [first, ...others] = diagram.spTree;
    if (!first) return;
    const boundsNow = (): CGraphicBounds => {
      // A copy, because the loop widens it in place and the first shape must keep its own bounds.
      const bounds = first.bounds.copy();
      for (const { bounds: other } of others) bounds.checkByOther(other);
      return bounds;
    };
    const { w, h } = boundsNow();
    // The tighter direction decides: shapes of 120 by 80 mm could grow 2 and 3 times, so 2 is
    // taken.
    const most = Math.min(SMARTART_PREVIEW_SIZE_MM / w, SMARTART_PREVIEW_SIZE_MM / h);
    // What already fills the picture stays as it is. Shapes without any extent give Infinity, and
    // NaN fails the comparison too.
    if (!(most > 1) || !Number.isFinite(most)) return;
    const xfrm = diagram.spPr!.xfrm!;
    // With 2 the factor is 1.9: 120 mm become 228, which leaves 12 free, a tenth of the former
    // width.
    xfrm.setExtX(xfrm.extX! * (most - freeEdge));
    xfrm.setExtY(xfrm.extY! * (most - freeEdge));
    diagram.recalculate();
    const { x, y, w: width, h: height } = boundsNow();
    // Measured anew after the layout, and by the shapes instead of the frame, which may be larger.
    // Shapes 228 wide that begin at 10 should begin at 6, so the frame moves by -4.
    xfrm.setOffX(xfrm.offX! + (SMARTART_PREVIEW_SIZE_MM - width) / 2 - x);
    xfrm.setOffY(xfrm.offY! + (SMARTART_PREVIEW_SIZE_MM - height) / 2 - y);
    diagram.recalculate();
  }
}
