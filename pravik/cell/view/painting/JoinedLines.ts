import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { c_oKweLineDrawingRule } from '../../../common/graphics/constants.ts';
import { mmPerPixel } from '../SheetMetrics.ts';

const middle = c_oKweLineDrawingRule.Center;
/** Places closer than this are one. */
const nearness = mmPerPixel / 100;

interface Line {
  readonly isUpright: boolean;
  readonly at: number;
  readonly width: number;
  from: number;
  to: number;
  /** How far it reaches beyond its ends, to meet the lines across it. */
  before: number;
  after: number;
}

/**
 * The borders of cells, most of which go on in the next cell or are those of the cell above: plain lines of one colour
 * wait until all of them are known, and are drawn as few long ones.
 */
export class JoinedLines {
  private color = -1;
  private isDashed = false;
  private readonly lines = new Map<number, Line>();

  constructor(readonly graphics: CGraphicsBase) {}

  /** @param dash in millimetres; none for a whole line */
  setLook(color: number, dash: readonly number[] = []): void {
    if (color === this.color && !this.isDashed && dash.length === 0) return;
    const graphics = this.finish();
    graphics.p_color((color >> 16) & 255, (color >> 8) & 255, color & 255, 255);
    if (dash.length > 0) graphics.p_dash(dash);
    this.color = color;
    this.isDashed = dash.length > 0;
  }

  upright(at: number, from: number, to: number, width: number): void {
    this.add({ isUpright: true, at, from, to, width, before: 0, after: 0 });
  }

  level(at: number, from: number, to: number, width: number, before = 0, after = 0): void {
    this.add({ isUpright: false, at, from, to, width, before, after });
  }

  private add(line: Line): void {
    if (this.isDashed) {
      this.draw(line);
      return;
    }
    const { at, width, from, to } = line;
    const key = (Math.round(at / nearness) * 100 + Math.round((10 * width) / mmPerPixel)) * 2 + Number(line.isUpright);
    const known = this.lines.get(key);
    if (!known || from > known.to + nearness || to < known.from - nearness) {
      if (known) this.draw(known);
      this.lines.set(key, line);
      return;
    }
    if (from < known.from + nearness) {
      known.before = from > known.from - nearness ? Math.max(known.before, line.before) : line.before;
      known.from = Math.min(from, known.from);
    }
    if (to > known.to - nearness) {
      known.after = to < known.to + nearness ? Math.max(known.after, line.after) : line.after;
      known.to = Math.max(to, known.to);
    }
  }

  private draw({ isUpright, at, from, to, width, before, after }: Line): void {
    if (isUpright) this.graphics.drawVerLine(middle, at, from, to, width);
    else this.graphics.drawHorLineExt(middle, at, from, to, width, -before, after);
  }

  /** Draws what has waited. Others can draw then. */
  finish(): CGraphicsBase {
    const { graphics } = this;
    for (const line of this.lines.values()) this.draw(line);
    this.lines.clear();
    if (this.isDashed) graphics.p_dash(null);
    this.isDashed = false;
    this.color = -1;
    return graphics;
  }
}
