/*
 * Turns the slide show record of a slide into a hidden flag and a p:transition element. The
 * record's fields are read one after another; effectOf then picks the effect by its number and
 * direction, using the tables for the plain cases and its own branches for the rest. A slide
 * without the record is visible and has no transition.
 */
import type { OfficeRecord } from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Rec } from './codes.ts';

/**
 * The direction byte is the index here: 0 gives l, 3 gives d, 4 gives lu.
 */
const sides = ['l', 'u', 'r', 'd', 'lu', 'ru', 'ld', 'rd'];
/**
 * The same byte means opposite things by effect: 0 is vert for blinds but horz for checker.
 */
const verticalFirst = ['vert', 'horz'];
const horizontalFirst = ['horz', 'vert'];
type Effect = readonly [name: string, directions?: readonly string[]];
const effects: Readonly<Record<number, Effect>> = {
  1: ['random'],
  2: ['blinds', verticalFirst],
  3: ['checker', horizontalFirst],
  4: ['cover', sides],
  5: ['dissolve'],
  7: ['pull', sides],
  8: ['randomBar', horizontalFirst],
  9: ['strips', sides],
  10: ['wipe', sides],
  11: ['zoom', ['out', 'in']],
  17: ['diamond'],
  18: ['plus'],
  19: ['wedge'],
  20: ['push', sides],
  21: ['comb', horizontalFirst],
  22: ['newsflash'],
  23: ['fade'],
  27: ['circle'],
};
/**
 * These need more than a name and one direction, so effectOf handles them before it looks in the
 * table.
 */
const Effects = { cut: 0, throughBlack: 6, split: 13, wheel: 26 } as const;
const speeds = ['slow', 'med', 'fast'];
const Flag = { onClick: 1, hidden: 4, sound: 0x10, endlessSound: 0x40, silence: 0x100, byTime: 0x400 } as const;

function effectOf(kind: number, direction: number): XmlElement | undefined {
  if (kind === Effects.cut) return direction === 1 ? xml('p:cut', { thruBlk: 1 }) : undefined;
  if (kind === Effects.throughBlack) return xml('p:fade', { thruBlk: 1 });
  // One byte holds both choices: 0 is horz out, 1 horz in, 2 vert out, 3 vert in.
  if (kind === Effects.split)
    return xml('p:split', { orient: direction < 2 ? 'horz' : 'vert', dir: direction % 2 ? 'in' : 'out' });
  if (kind === Effects.wheel) return xml('p:wheel', { spokes: direction || 1 });
  const [name, directions] = effects[kind] ?? [];
  // An unknown number gives no effect, and a direction past the end of its list leaves dir
  // undefined.
  return name ? xml(`p:${name}`, { dir: directions?.[direction] }) : undefined;
}

/**
 * How a slide comes in and how long it stays, and whether it is hidden.
 * @param soundOf how the slide refers to a sound of the presentation
 */
export function readShowing(
  slide: OfficeRecord,
  soundOf: (id: number) => Readonly<Record<string, string>> | undefined,
): { isHidden: boolean; transition: XmlElement | undefined } {
  const reader = slide.child(Rec.slideShowInfo)?.reader();
  if (!reader) return { isHidden: false, transition: undefined };
  // Each read moves the reader on, so the order of these calls is the layout of the record. The
  // speed comes last, inside the literal below.
  const time = reader.i32();
  const soundId = reader.u32();
  const direction = reader.u8();
  const effect = effectOf(reader.u8(), direction);
  const flags = reader.u16();
  const [isOnClick, isByTime] = [(flags & Flag.onClick) > 0, (flags & Flag.byTime) > 0];
  const look = {
    spd: speeds[reader.u8()],
    advClick: isOnClick ? undefined : 0,
    advTm: isByTime ? Math.max(time, 0) : undefined,
  };
  // A sound that soundOf doesn't know counts as none, and the silence flag is then looked at.
  const sound = flags & Flag.sound ? soundOf(soundId) : undefined;
  const loop = flags & Flag.endlessSound ? 1 : undefined;
  const heard = sound
    ? xml('p:stSnd', { loop }, xml('p:snd', sound))
    : flags & Flag.silence
      ? xml('p:endSnd')
      : undefined;
  // Speed alone isn't worth an element: a plain cut on click without sound yields no transition.
  const isSaid = effect !== undefined || isByTime || !isOnClick || heard !== undefined;
  return {
    isHidden: (flags & Flag.hidden) > 0,
    transition: isSaid ? xml('p:transition', look, effect, heard && xml('p:sndAc', {}, heard)) : undefined,
  };
}
