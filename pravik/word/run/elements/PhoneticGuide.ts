import { decodeXml } from '../../../common/xml/entities.ts';

const places = ['center', 'distributeLetter', 'distributeSpace', 'left', 'right', 'rightVertical'] as const;
type Place = (typeof places)[number];

/** How letters are read, in small ones above them or, in a column, at their right. Sizes are in points. */
export interface PhoneticGuide {
  readonly text: string;
  readonly size: number;
  /** How far its line stands above that of the letters. */
  readonly raise: number;
  /** The size of the letters for which the others are meant; 0 for any. */
  readonly baseSize: number;
  readonly place: Place;
}

/** The text of an element of a file. */
export const lettersIn = (source: string): string =>
  Array.from(source.matchAll(/<w:t(?: [^>]*)?>([^<]*)/g), ([, letters]) => decodeXml(letters!)).join('');

const usualSize = 5;

/** The guide that stands with the letters in an element of a file; null for any other element. */
export function phoneticGuideOf(source: string): PhoneticGuide | null {
  const text = source.startsWith('<w:ruby') ? lettersIn(/<w:rt>.*?<\/w:rt>/s.exec(source)?.[0] ?? '') : '';
  if (!text) return null;
  const read = (name: string): string => new RegExp(`<w:${name} w:val="([^"]*)"`).exec(source)?.[1] ?? '';
  const points = (name: string): number => Math.max(0, Number(read(name)) / 2) || 0;
  const size = points('hps') || usualSize;
  const baseSize = points('hpsBaseText');
  return {
    text,
    size,
    raise: points('hpsRaise') || (baseSize || 2 * size) - 1,
    baseSize,
    place: places.find((place) => place === read('rubyAlign')) ?? 'center',
  };
}

/**
 * The element as it is to be saved once its letters have another look: they take that of the run around them, and the guide
 * grows with them.
 */
export function guideInLookOfRun(source: string, { baseSize }: PhoneticGuide, size: number): string {
  const scale = baseSize ? size / baseSize : 1;
  const inPart = (part: string, names: string): string =>
    part.replace(
      new RegExp(`(<w:(?:${names}) w:val=")([\\d.]+)`, 'g'),
      (_whole, start: string, value: string) => start + Math.round(Number(value) * scale),
    );
  return inPart(source, 'hps|hpsRaise|hpsBaseText')
    .replace(/<w:rt>.*?<\/w:rt>/s, (part) => inPart(part, 'sz|szCs'))
    .replace(/^<w:ruby\b(?! look=)/, '<w:ruby look="run"');
}

/** Where a row begins in more room than it needs, and how far its letters stand apart there. */
export function placeInRoom(place: Place, spare: number, count: number): { start: number; gap: number } {
  if (place === 'distributeLetter' && count > 1) return { start: 0, gap: spare / (count - 1) };
  if (place === 'distributeSpace') return { start: spare / count / 2, gap: spare / count };
  return { start: place === 'left' ? 0 : place === 'right' ? spare : spare / 2, gap: 0 };
}
