import type { CFont } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { shapingGeneration } from '../../common/fonts/shapedWords.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { facesOf } from '../../word/content/facesOf.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Box, SheetMetrics } from '../view/SheetMetrics.ts';
import type { DrawingBase } from './DrawingBase.ts';
import { layersOf } from './layersOf.ts';

/** Shows the pictures, shapes and charts of a sheet, on the screen and on paper. */
export class ShownDrawings {
  private readonly list: readonly DrawingBase[];
  private readonly generation = shapingGeneration;
  /** The fonts of the texts have come, or won't. */
  hasFonts = false;

  /** On paper, drawings that are for the screen alone are left out. */
  constructor(
    sheet: Worksheet,
    private readonly isPrinting = false,
  ) {
    this.list = layersOf(sheet);
  }

  private get drawings(): DrawingBase[] {
    const { isPrinting } = this;
    return this.list.filter((drawing) => (isPrinting ? drawing.isPrinted : drawing.isShown));
  }

  /** Whether the sheet still has these drawings, and their texts the same fonts. */
  isOf(sheet: Worksheet): boolean {
    return layersOf(sheet) === this.list && this.generation === shapingGeneration;
  }

  get pictures(): string[] {
    return this.drawings.flatMap(({ pictures }) => Object.keys(pictures));
  }

  /** The faces that the texts are set in. */
  get fonts(): CFont[] {
    return facesOf(textsOf(this.drawings.flatMap(({ graphicObject }) => graphicObject ?? [])));
  }

  get isEmpty(): boolean {
    return this.drawings.length === 0;
  }

  /** The end of the room that the drawings take; null without any. */
  farCorner(metrics: SheetMetrics): { x: number; y: number } | null {
    // Where the sheet begins at the right, they lie on the other side.
    const boxes = this.drawings.map((drawing) => metrics.drawn(drawing.boxIn(metrics)));
    if (!boxes.length) return null;
    return { x: Math.max(...boxes.map(({ x, w }) => x + w)), y: Math.max(...boxes.map(({ y, h }) => y + h)) };
  }

  private *within(metrics: SheetMetrics, part: Box): Generator<DrawingBase> {
    for (const drawing of this.drawings) {
      const { x, y, w, h } = drawing.boxIn(metrics);
      const isSeen = x < part.x + part.w && x + w > part.x && y < part.y + part.h && y + h > part.y;
      if (isSeen) yield drawing;
    }
  }

  touches(metrics: SheetMetrics, part: Box): boolean {
    return !this.within(metrics, part).next().done;
  }

  /** Draws all into a room of the page, as large as it is: a sheet that is one chart fills its page. */
  fill(graphics: CGraphicsBase, metrics: SheetMetrics, { x, y, w, h }: Box): void {
    const corner = this.farCorner(metrics);
    if (!corner || corner.x <= 0 || corner.y <= 0) return;
    const [across, down] = [w / corner.x, h / corner.y];
    for (const drawing of this.drawings) {
      const box = drawing.boxIn(metrics);
      drawing.placeApart({ x: x + box.x * across, y: y + box.y * down, w: box.w * across, h: box.h * down });
      drawing.draw(graphics);
    }
  }

  /** Draws what lies over a part of the sheet, in the order in which it lies there. */
  draw(graphics: CGraphicsBase, metrics: SheetMetrics, part: Box): void {
    if (!this.isPrinting) for (const drawing of this.drawings) drawing.place(metrics);
    for (const drawing of this.within(metrics, part))
      if (this.isPrinting) drawing.drawOnPaper(graphics, metrics);
      else drawing.draw(graphics);
  }
}
