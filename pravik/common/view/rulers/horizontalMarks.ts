import { tab_Center, tab_Left, tab_Right } from '../../base/codes/textFormatting.ts';
import { GlobalSkin } from '../../base/skin.ts';
import { g_dKoef_mm_to_pix } from '../../base/units.ts';
import type { CHorRuler } from './CHorRuler.ts';
import { bandSize } from './Ruler.ts';

/** The kinds of tab stops that have marks. */
export const markedTabs: readonly number[] = [tab_Left, tab_Right, tab_Center];

/** The height of the box below the mark of the left indent, in view pixels. */
const boxHeight = 5;
/** How high marks are up to their shoulders. */
const shoulder = 3;

/** A corner for the text at a tab stop: an upright line with a foot to where the text goes. */
export function paintTab(
  context: CanvasRenderingContext2D,
  type: number,
  x: number,
  bottom: number,
  ratio: number,
): void {
  const reach = Math.round(4 * ratio);
  const [from, to] = type === tab_Left ? [0, reach] : type === tab_Center ? [-reach, reach] : [-reach, 0];
  context.lineWidth = 2 * Math.max(1, Math.round(ratio));
  context.beginPath();
  context.moveTo(x, bottom - Math.round(5 * ratio));
  context.lineTo(x, bottom);
  context.moveTo(x + from, bottom);
  context.lineTo(x + to, bottom);
  context.stroke();
}

/** Draws the indents and tab stops over the background; the page begins at `left`. */
export function paintMarks(
  context: CanvasRenderingContext2D,
  ruler: CHorRuler,
  left: number,
  scale: number,
  top: number,
  ratio: number,
): void {
  const dot = Math.max(1, Math.round(ratio));
  const bottom = top + Math.round(bandSize * g_dKoef_mm_to_pix * ratio);
  const at = (position: number): number => left + position * scale;
  context.fillStyle = GlobalSkin.RulerLight;
  context.strokeStyle = GlobalSkin.RulerMark;

  paintDefaultTabs(context, ruler, at, bottom, ratio);
  for (const { type, pos } of ruler.shownTabs) {
    if (!markedTabs.includes(type)) continue;
    const mirrored = type === tab_Left ? tab_Right : type === tab_Right ? tab_Left : type;
    paintTab(context, ruler.m_bRtl ? mirrored : type, Math.trunc(at(ruler.positionOf(pos))), bottom - dot, ratio);
  }

  context.lineWidth = dot;
  /** The sides of a mark: two millimetres, whatever the zoom. */
  const sidesOf = (position: number): [number, number] => {
    const middle = at(position);
    const reach = g_dKoef_mm_to_pix * ratio;
    const from = Math.trunc(middle - reach) - dot / 2 + dot - 1;
    const to = Math.trunc(middle + reach) + dot / 2 + dot - 1;
    return [from, (to - from - dot) % 2 === 0 ? to : to + 1];
  };
  const pentagon = (position: number, edge: number, way: 1 | -1): void => {
    const [from, to] = sidesOf(position);
    const start = edge + (way * dot) / 2;
    context.beginPath();
    context.moveTo(from, start);
    context.lineTo(from, start + way * Math.round(shoulder * ratio));
    context.lineTo((from + to) / 2, start + way * Math.round(1.2 * boxHeight * ratio));
    context.lineTo(to, start + way * Math.round(shoulder * ratio));
    context.lineTo(to, start);
    context.closePath();
    context.fill();
    context.stroke();
  };
  const indent = ruler.positionOf(ruler.m_dIndentLeft);
  pentagon(ruler.rightMark, bottom, -1);
  pentagon(indent, bottom, -1);
  const [from, to] = sidesOf(indent);
  const box = [from, bottom + dot / 2, to - from, Math.round(boxHeight * ratio)] as const;
  context.fillRect(...box);
  context.strokeRect(...box);
  pentagon(ruler.positionOf(ruler.m_dIndentLeftFirst), top, 1);
}

/** Where the text goes on behind a tab for which nobody has set a stop. */
function paintDefaultTabs(
  context: CanvasRenderingContext2D,
  ruler: CHorRuler,
  at: (position: number) => number,
  bottom: number,
  ratio: number,
): void {
  const { m_dDefaultTab: step, m_dMaxTab, edges } = ruler;
  // Stops that stand nearer than a millimetre would be one grey line.
  if (step < 1) return;
  const dot = Math.max(1, Math.round(ratio));
  context.fillStyle = GlobalSkin.RulerMark;
  for (let place = step; place < edges.to - edges.from; place += step)
    if (place > m_dMaxTab)
      context.fillRect(Math.trunc(at(ruler.positionOf(place))), bottom + dot, dot, Math.round(2 * ratio));
  context.fillStyle = GlobalSkin.RulerLight;
}
