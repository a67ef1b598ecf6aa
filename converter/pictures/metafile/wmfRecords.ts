import { Path } from '../../drawing/Path.ts';
import { bitmapPicture, drawBitmap } from './bitmaps.ts';
import type { WmfPlayer } from './WmfPlayer.ts';

type Play = (player: WmfPlayer) => void;

/** A point whose y stands before its x. */
const point = (player: WmfPlayer, index = 0) => ({ x: player.word(index + 1), y: player.word(index) });

/** Left, top, right and bottom, which stand the other way round. */
const box = (player: WmfPlayer, index = 0): [number, number, number, number] => [
  player.word(index + 3),
  player.word(index + 2),
  player.word(index + 1),
  player.word(index),
];

const boxPath = (player: WmfPlayer): Path => {
  const [left, top, right, bottom] = box(player);
  return new Path().rectangle(left, top, right - left, bottom - top);
};

function polygon(player: WmfPlayer, isClosed: boolean): void {
  const path = new Path();
  for (const { x, y } of player.points(1, player.word(0))) path.lineTo(x, y);
  if (isClosed) path.close();
  player.context.draw(path, isClosed);
}

function arc(player: WmfPlayer, closed?: 'chord' | 'pie'): void {
  const { context } = player;
  const { cx, cy, rx, ry, from, sweep } = context.arc(box(player, 4), point(player, 2), point(player, 0));
  const path = new Path();
  if (closed === 'pie') path.moveTo(cx, cy);
  path.arc(cx, cy, rx, ry, from, sweep, closed === 'pie');
  if (closed) path.close();
  context.draw(path, closed !== undefined);
}

const TextOption = { Opaque: 2, Clipped: 4 } as const;

function extendedText(player: WmfPlayer): void {
  const { x, y } = point(player);
  const length = player.word(2);
  const options = player.word(3);
  const hasBox = (options & (TextOption.Opaque | TextOption.Clipped)) !== 0;
  const from = player.at + (hasBox ? 16 : 8);
  const text = player.text(from, length);
  const distancesAt = from + length + (length & 1);
  const hasDistances = text.length === length && distancesAt + 2 * length <= player.end;
  const advances = hasDistances
    ? Array.from({ length }, (_, i) => player.view.getInt16(distancesAt + 2 * i, true))
    : undefined;
  const back = options & TextOption.Opaque ? [4, 5, 6, 7].map((index) => player.word(index)) : undefined;
  player.context.drawText(text, x, y, advances, back);
}

const copy = 0xcc0020;

/**
 * Copies a bitmap: the fields of its place (height, width, y, x), of its part and of the bitmap itself. The part counts
 * from the top, or from the bottom as the rows do.
 */
function copyBitmap(
  player: WmfPlayer,
  operation: number,
  place: number,
  part: number,
  bitmap: number,
  isFromBottom = false,
): void {
  const source = player.bitmap(bitmap);
  if (source && part >= 0) {
    const [h, w, y, x] = [0, 1, 2, 3].map((step) => player.word(part + step)) as [number, number, number, number];
    source.from = { x, y, w, h };
    source.isFromBottom = isFromBottom;
  }
  const [h, w, y, x] = [0, 1, 2, 3].map((step) => player.word(place + step)) as [number, number, number, number];
  drawBitmap(player.context, { x, y, w, h }, operation, source);
}

/** What each record type does. Types that are not here change nothing that can be seen. */
export const wmfRecords: Readonly<Record<number, Play>> = {
  30: (player) => player.context.save(),
  258: (player) => player.context.change({ isOpaque: player.word(0) === 2 }),
  260: (player) => player.context.change({ rasterOperation: player.word(0) }),
  262: (player) => player.context.change({ isWinding: player.word(0) === 2 }),
  264: (player) => player.context.change({ characterExtra: player.word(0) }),
  295: (player) => player.context.restore(player.word(0)),
  300: (player) => player.context.clip(null, player.word(0) === 0 ? 5 : 1),
  301: (player) => player.select(),
  302: (player) => player.context.change({ textAlign: player.word(0) }),
  322(player) {
    const source = player.bitmap(2);
    const picture = source && bitmapPicture(player.context.surface, source);
    player.add({ kind: 'brush', paint: 'picture', picture, columns: player.long(4), rows: Math.abs(player.long(6)) });
  },
  496: (player) => player.delete(),
  505: (player) => player.add({ kind: 'other' }),
  247: (player) => player.add({ kind: 'other' }),
  1791: (player) => player.add({ kind: 'other' }),
  513: (player) => player.context.change({ backColor: player.color(0) }),
  521: (player) => player.context.change({ textColor: player.color(0) }),
  523: (player) => player.context.change({ windowOrigin: point(player) }),
  524: (player) => player.context.change({ windowSize: point(player) }),
  527(player) {
    const { x, y } = player.context.state.windowOrigin;
    player.context.change({ windowOrigin: { x: x + player.word(1), y: y + player.word(0) } });
  },
  1040(player) {
    const { x, y } = player.context.state.windowSize;
    const [yBelow, yAbove, xBelow, xAbove] = [0, 1, 2, 3].map((index) => player.word(index) || 1);
    player.context.change({ windowSize: { x: (x * xAbove!) / xBelow!, y: (y * yAbove!) / yBelow! } });
  },
  531: (player) => player.context.drawFromPosition((path) => path.lineTo(player.word(1), player.word(0))),
  532: (player) => player.context.moveTo(player.word(1), player.word(0)),
  762: (player) =>
    player.add({
      kind: 'pen',
      style: player.word(0),
      width: player.word(1),
      color: player.color(3),
      isCosmetic: player.word(1) === 0,
    }),
  763(player) {
    const { view, at, bytes } = player;
    const name = bytes.subarray(at + 18, Math.min(player.end, at + 50));
    const end = name.indexOf(0);
    player.add({
      kind: 'font',
      height: player.word(0),
      escapement: player.word(2),
      weight: player.word(4),
      isItalic: view.getUint8(at + 10) !== 0,
      isUnderlined: view.getUint8(at + 11) !== 0,
      isStruckOut: view.getUint8(at + 12) !== 0,
      charset: view.getUint8(at + 13),
      name: new TextDecoder('windows-1252').decode(end < 0 ? name : name.subarray(0, end)),
    });
  },
  764(player) {
    const style = player.word(0);
    const color = player.color(1);
    if (style === 0) player.add({ kind: 'brush', paint: 'solid', color });
    else if (style === 2) player.add({ kind: 'brush', paint: 'hatch', color, hatch: player.word(3) });
    else player.add({ kind: 'brush', paint: 'none' });
  },
  804: (player) => polygon(player, true),
  805: (player) => polygon(player, false),
  1045(player) {
    const [left, top, right, bottom] = box(player);
    player.context.excludeRectangle(left, top, right - left, bottom - top);
  },
  1046: (player) => player.context.clip(boxPath(player), 1),
  1048(player) {
    const [left, top, right, bottom] = box(player);
    const path = new Path();
    path.ellipse((left + right) / 2, (top + bottom) / 2, Math.abs(right - left) / 2, Math.abs(bottom - top) / 2);
    player.context.draw(path, true);
  },
  1051: (player) => player.context.draw(boxPath(player), true),
  1055(player) {
    const { x, y } = point(player, 2);
    player.context.surface.fill(new Path().rectangle(x, y, 1, 1), { kind: 'solid', color: player.color(0), alpha: 1 });
  },
  1313(player) {
    const length = player.word(0);
    const text = player.text(player.at + 2, length);
    const { x, y } = point(player, 1 + ((length + 1) >> 1));
    player.context.drawText(text, x, y);
  },
  1336(player) {
    const path = new Path();
    const count = player.word(0);
    let at = 1 + count;
    for (let i = 0; i < count; i++) {
      const points = player.points(at, player.word(1 + i));
      at += 2 * points.length;
      for (const [index, { x, y }] of points.entries()) {
        if (index === 0) path.moveTo(x, y);
        else path.lineTo(x, y);
      }
      path.close();
    }
    player.context.draw(path, true);
  },
  1564(player) {
    const [left, top, right, bottom] = box(player, 2);
    const path = new Path().roundedRectangle(
      Math.min(left, right),
      Math.min(top, bottom),
      Math.abs(right - left),
      Math.abs(bottom - top),
      Math.abs(player.word(1) / 2),
      Math.abs(player.word(0) / 2),
    );
    player.context.draw(path, true);
  },
  1565: (player) => copyBitmap(player, player.long(0), 2, -1, 1e6),
  2071: (player) => arc(player),
  2074: (player) => arc(player, 'pie'),
  2096: (player) => arc(player, 'chord'),
  2368: (player) => copyBitmap(player, player.long(0), player.end - player.at > 18 ? 4 : 5, -1, 8),
  2610: extendedText,
  2881: (player) => copyBitmap(player, player.long(0), player.end - player.at > 22 ? 6 : 7, 2, 10),
  3379: (player) => copyBitmap(player, copy, 5, -1, 9),
  3907: (player) => copyBitmap(player, player.long(0), 7, 3, 11, true),
};
