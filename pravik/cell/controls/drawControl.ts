/*
 * Paints the controls of a sheet, with one painter for each kind it knows in a table. Where the
 * parts of bars and lists lie is worked out by functions that draw nothing, and the painters take
 * their boxes from these, so the same answer can serve other callers too. Nearly everything drawn
 * ends in a filled plate or a stroked line, each setting its own colours and width. Nothing is
 * remembered between calls: what is pressed, hovered or chosen comes in with the face.
 */
import { ControlChecked, ControlKind } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweVAlign } from '../../common/base/codes/cellFormatting.ts';
import { g_dKoef_pix_to_mm } from '../../common/base/units.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { Align } from '../styles/Align.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { layCellText } from '../view/painting/cellText.ts';
import type { Box } from '../view/SheetMetrics.ts';

/** What of a control is seen. */
export interface ControlFace {
  readonly kind: number;
  /**
   * Null counts as false: such a bar stands upright, and such a control is enabled.
   */
  readonly values: { readonly horiz: boolean | null; readonly disabled: boolean | null };
  readonly checked: number;
  readonly value: number;
  readonly scale: { readonly min: number; readonly max: number; readonly page: number };
  readonly entries: readonly string[];
  /**
   * Places in entries, counted from 0. A drop-down shows only the first of them.
   */
  readonly chosen: readonly number[];
  /**
   * The entry wanted in the first row; partsOfList keeps it within what can be scrolled.
   */
  readonly top: number;
  /** The entry under the mouse. */
  readonly hovered: number | null;
  /**
   * The part held down. Bars and spin buttons tell 'less' from 'more'; the other painters that use
   * it only ask whether there is one.
   */
  readonly pressed: string | null;
  /**
   * In millimetres, as it is added to such lengths. It only decides how wide the gap in a frame
   * is.
   */
  readonly textLength: number;
}

/**
 * Parts from 0 to 255, spread into the colour calls with a full alpha after them.
 */
export type Rgb = readonly [red: number, green: number, blue: number];
const outline: Rgb = [140, 140, 140];
const face: Rgb = [240, 240, 240];
const held: Rgb = [205, 205, 205];
const paper: Rgb = [255, 255, 255];
const dark: Rgb = [51, 51, 51];
const pale: Rgb = [170, 170, 170];
const marked: Rgb = [204, 222, 250];
const pointedAt: Rgb = [232, 240, 253];
const idle: Rgb = [244, 244, 244];

/** Lengths in millimetres. */
export const boxSide = 3;
const boxOffset = 0.6;
/** Where the caption of a frame begins, and how far below the upper edge the line around the frame is. */
export const captionStart = 2.4;
const frameTop = 1.4;
/**
 * The height that rows aim at, not a strict limit: rounding to whole rows can make them somewhat
 * higher.
 */
const highestEntry = 5.2;
const widestBar = 4.5;
const shortestThumb = 4;
const corner = 2 * g_dKoef_pix_to_mm;
/** By how much the handles of a curve stand away from its ends, for a quarter of a circle. */
const kappa = (4 * (Math.SQRT2 - 1)) / 3;

function roundedRect(graphics: CGraphicsBase, { x, y, w, h }: Box, radius: number): void {
  // Held to half of each side, so that neighbouring corners never overlap. Callers may thus pass a
  // radius that is too large and get round ends.
  const r = Math.min(radius, w / 2, h / 2);
  // The distance of a handle from the corner of the box, not from the end of the curve: for r = 1
  // it is about 0.45.
  const k = r * (1 - kappa);
  graphics._s();
  graphics._m(x, y + r);
  graphics._c(x, y + k, x + k, y, x + r, y);
  graphics._l(x + w - r, y);
  graphics._c(x + w - k, y, x + w, y + k, x + w, y + r);
  graphics._l(x + w, y + h - r);
  graphics._c(x + w, y + h - k, x + w - k, y + h, x + w - r, y + h);
  graphics._l(x + r, y + h);
  graphics._c(x + k, y + h, x, y + h - k, x, y + h - r);
  graphics._z();
}

export function plate(graphics: CGraphicsBase, box: Box, fill: Rgb, line: Rgb = outline, radius = corner): void {
  graphics.p_width(0);
  graphics.p_color(...line, 255);
  graphics.b_color1(...fill, 255);
  roundedRect(graphics, box, radius);
  // Fill and line share one path, and the line comes second so that the fill doesn't cover it.
  graphics.df();
  graphics.ds();
  graphics._e();
}

export function stroke(
  graphics: CGraphicsBase,
  color: Rgb,
  width: number,
  points: readonly (readonly [number, number])[],
): void {
  // The pen takes thousandths of a millimetre: 0.4 becomes 400.
  graphics.p_width(width * 1000);
  graphics.p_color(...color, 255);
  graphics._s();
  // The path stays open, so a closed outline would have to name its first point again.
  for (const [index, point] of points.entries()) {
    if (index) graphics._l(...point);
    else graphics._m(...point);
  }
  graphics.ds();
  graphics._e();
}

/** A button with an arrow that points along an axis: down or to the right with 1, else with -1. */
function arrowButton(graphics: CGraphicsBase, box: Box, isAcross: boolean, direction: 1 | -1, isHeld: boolean): void {
  plate(graphics, box, isHeld ? held : face);
  const size = 0.2 * Math.min(box.w, box.h);
  const [x, y] = [box.x + box.w / 2, box.y + box.h / 2];
  // In a box of 4 by 6, size is 0.8 and tip 0.4. With direction 1 the line runs from (-0.8, -0.4)
  // over (0, 0.4) to (0.8, -0.4) around the middle, which points down as y grows downwards.
  // Across, the two axes are swapped, and it points to the right.
  const tip = (size / 2) * direction;
  const points = [
    [-size, -tip],
    [0, tip],
    [size, -tip],
  ] as const;
  stroke(
    graphics,
    dark,
    0.2 * size,
    points.map(([along, forth]) => (isAcross ? [x + forth, y + along] : [x + along, y + forth])),
  );
}

function entryText(graphics: CGraphicsBase, text: string, box: Box): void {
  if (!text) return;
  const align = Object.assign(new Align(), { ver: c_oKweVAlign.Center });
  // The clipping must not outlast this text, so it is set between saving and restoring the state.
  graphics.SaveGrState();
  graphics.AddClipRect(box.x, box.y, box.w, box.h);
  layCellText([{ text, format: g_oDefaultFormat.Font }], align, false, box.w).draw(graphics, box);
  graphics.RestoreGrState();
}

/** The parts of a bar that lets people go through values: its two ends, what is between them, and the thumb there. */
export interface BarParts {
  readonly less: Box;
  readonly more: Box;
  readonly track: Box;
  readonly thumb: Box;
}

/**
 * Share is how far along the thumb is, and part how much of the track it fills, both from 0 to 1.
 * A share outside that range is brought back into it, so the thumb can't leave the track.
 */
export function barParts(box: Box, isAcross: boolean, share: number, part: number): BarParts {
  const [length, width] = isAcross ? [box.w, box.h] : [box.h, box.w];
  // The ends are square, but in a short bar they take a third each, which leaves a third for the
  // track.
  const end = Math.min(width, length / 3);
  const room = length - 2 * end;
  // The thumb doesn't get shorter than shortestThumb unless the track itself is. For an upright
  // bar of 5 by 50 with share 0.5 and part 0.2, the ends take 5 each, room is 40, size is 8, and
  // the thumb begins at 5 + 32 * 0.5 = 21.
  const size = Math.min(room, Math.max(shortestThumb, room * part));
  const along = (from: number, extent: number): Box =>
    isAcross ? { ...box, x: box.x + from, w: extent } : { ...box, y: box.y + from, h: extent };
  return {
    less: along(0, end),
    more: along(length - end, end),
    track: along(end, room),
    thumb: along(end + (room - size) * Math.min(1, Math.max(0, share)), size),
  };
}

export function partsOfScroll({ values, value, scale }: ControlFace, box: Box): BarParts {
  const { min, max, page } = scale;
  const span = Math.max(0, max - min);
  // From 0 to 100 with a page of 25 and a value of 50, share is 0.5 and part 25 / 125 = 0.2.
  // Without a span both divisions are avoided, and the thumb fills the track.
  return barParts(box, values.horiz === true, span ? (value - min) / span : 0, span ? page / (span + page) : 1);
}

/** The rows of a list, and the bar beside them where there are more than it shows. */
export function partsOfList(
  { entries, top }: ControlFace,
  box: Box,
): { rows: Box[]; first: number; bar: BarParts | null } {
  // A box 20 high gives 20 / 5.2, rounded to 4 rows of 5 each. Even the lowest box has one row, so
  // the height is never divided by 0.
  const count = Math.max(1, Math.round(box.h / highestEntry));
  const height = box.h / count;
  const rest = entries.length - count;
  const width = rest > 0 ? Math.min(widestBar, box.w / 3) : 0;
  // With fewer entries than rows, rest is negative; the outer maximum turns that into 0. With 10
  // entries and 4 rows, a top of 8 becomes 6, so that the last row shows the last entry.
  const first = Math.max(0, Math.min(top, rest));
  const rows = Array.from({ length: Math.min(count, entries.length) }, (_, row) => ({
    x: box.x,
    y: box.y + row * height,
    w: box.w - width,
    h: height,
  }));
  const strip = { x: box.x + box.w - width, y: box.y, w: width, h: box.h };
  return { rows, first, bar: rest > 0 ? barParts(strip, false, first / rest, count / entries.length) : null };
}

function drawBar(graphics: CGraphicsBase, bar: BarParts, isAcross: boolean, pressed: string | null): void {
  plate(graphics, bar.track, face);
  // Drawn after the track, which would otherwise cover it.
  plate(graphics, bar.thumb, paper, outline, 2 * corner);
  arrowButton(graphics, bar.less, isAcross, -1, pressed === 'less');
  arrowButton(graphics, bar.more, isAcross, 1, pressed === 'more');
}

const faces: Readonly<Record<number, (graphics: CGraphicsBase, control: ControlFace, box: Box, ink: Rgb) => void>> = {
  [ControlKind.CheckBox](graphics, { checked, pressed }, { x, y, h }, ink) {
    const side = Math.min(boxSide, h);
    // In the middle of the height, but at the left edge, where the caption can follow.
    const [left, top] = [x + boxOffset, y + (h - side) / 2];
    plate(graphics, { x: left, y: top, w: side, h: side }, pressed ? held : paper);
    // Turns fractions of the box into places on the sheet, so the marks shrink with a box that is
    // lower than boxSide.
    const at = (across: number, down: number): [number, number] => [left + across * side, top + down * side];
    if (checked === ControlChecked.Checked)
      stroke(graphics, ink, 0.4, [at(5 / 6, 1 / 4), at(1 / 3, 3 / 4), at(1 / 6, 7 / 12)]);
    else if (checked === ControlChecked.Mixed) stroke(graphics, ink, 0.4, [at(0.2, 0.5), at(0.8, 0.5)]);
  },
  [ControlKind.Radio](graphics, { checked, pressed }, { x, y, h }, ink) {
    const side = Math.min(boxSide, h);
    const circle = { x: x + boxOffset, y: y + (h - side) / 2, w: side, h: side };
    plate(graphics, circle, pressed ? held : paper, outline, side / 2);
    const inset = side * 0.28;
    // With a side of 3 the inset is 0.84 and the dot 1.32 wide. The radius given for it below is
    // too large, and roundedRect cuts it to half of the dot, which makes a circle.
    const dot = { x: circle.x + inset, y: circle.y + inset, w: side - 2 * inset, h: side - 2 * inset };
    if (checked === ControlChecked.Checked) plate(graphics, dot, ink, ink, side / 2);
  },
  [ControlKind.GBox](graphics, { textLength }, { x, y, w, h }) {
    const [right, top, bottom] = [x + w, Math.min(y + frameTop, y + h), y + h];
    const start = x + captionStart;
    // Where the line begins, to the right of the caption, and where it ends, to the left of it.
    // For x = 0 and a text 10 long these are 13.2 and 1.6. Without text both are the same point,
    // and the frame has no gap.
    const caption = textLength ? [Math.min(right, start + textLength + 0.8), start - 0.8] : [start, start];
    stroke(graphics, outline, 0, [
      [caption[0]!, top],
      [right, top],
      [right, bottom],
      [x, bottom],
      [x, top],
      [caption[1]!, top],
    ]);
  },
  [ControlKind.Button](graphics, { pressed }, box) {
    plate(graphics, box, pressed ? held : face, outline, 2 * corner);
  },
  [ControlKind.Spin](graphics, { pressed }, box) {
    const half = { ...box, h: box.h / 2 };
    // The upper half raises the value, so 'more' belongs to the arrow that points up; in a scroll
    // bar the first arrow is 'less'.
    arrowButton(graphics, half, false, -1, pressed === 'more');
    arrowButton(graphics, { ...half, y: box.y + half.h }, false, 1, pressed === 'less');
  },
  [ControlKind.Scroll](graphics, control, box) {
    // Without a range there is nothing to scroll, so a plain plate stands in for arrows and thumb.
    if (control.scale.max > control.scale.min)
      drawBar(graphics, partsOfScroll(control, box), control.values.horiz === true, control.pressed);
    else plate(graphics, box, idle);
  },
  [ControlKind.List](graphics, control, box) {
    plate(graphics, box, paper);
    const { rows, first, bar } = partsOfList(control, box);
    for (const [row, place] of rows.entries()) {
      const isChosen = control.chosen.includes(first + row);
      // Rows count from the first one shown, chosen and hovered from the start of the list, hence
      // first + row. A chosen entry keeps its colour under the mouse.
      if (isChosen || control.hovered === first + row) {
        graphics.b_color1(...(isChosen ? marked : pointedAt), 255);
        graphics.rect(place.x, place.y, place.w, place.h);
        graphics.df();
      }
      entryText(graphics, control.entries[first + row] ?? '', place);
    }
    if (bar) drawBar(graphics, bar, false, control.pressed);
  },
  [ControlKind.Drop](graphics, { chosen, entries, pressed }, box) {
    plate(graphics, box, paper);
    const width = Math.min(box.w, box.h);
    // With nothing chosen, place -1 finds no entry, and the text stays empty.
    entryText(graphics, entries[chosen[0] ?? -1] ?? '', { ...box, w: box.w - width });
    arrowButton(graphics, { ...box, x: box.x + box.w - width, w: width }, false, 1, pressed !== null);
  },
};

export function drawControl(graphics: CGraphicsBase, control: ControlFace, box: Box): void {
  if (box.w <= 0 || box.h <= 0) return;
  // A kind without a painter draws nothing. The paler ink shows only in the marks of check boxes
  // and radio buttons, as the other painters don't take it.
  faces[control.kind]?.(graphics, control, box, control.values.disabled ? pale : dark);
}
