/*
 * Translates what a style says about a picture into DrawingML: cropElement makes a:srcRect of the
 * clipped edges, and pictureEffects lists the changes of colour and opacity. The two share no
 * state and leave the properties and the box unchanged.
 */
import { naturalSize } from '../../pictures/naturalSize.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { points, share } from '../base/measures.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';
import type { Properties } from '../base/StyleSheet.ts';
import type { Box } from './placement.ts';

/** What is cut off a picture at its edges: lengths of the picture in its own size there, shares of it here. */
export function cropElement(
  properties: Properties,
  box: Box,
  name: string,
  { pictures }: OdfPackage,
): XmlElement | undefined {
  const sides = /^rect\((.*)\)$/
    .exec(properties.get('fo:clip')?.trim() ?? '')?.[1]
    ?.trim()
    .split(/[\s,]+/);
  // The sides come in the order top, right, bottom, left. One that is no length counts as 0.
  const [top = 0, right = 0, bottom = 0, left = 0] = sides?.map((side) => points(side) ?? 0) ?? [];
  if (!(top || right || bottom || left)) return undefined;
  const bytes = pictures.source(name);
  const own = bytes && naturalSize(bytes);
  // If the picture's own size is unknown, or the cuts would leave nothing of it, the box is taken
  // as what remains. A box 80 wide with 10 cut off on either side means a whole of 100, so l and r
  // are 10,000.
  const isWithin = own && left + right < own.width && top + bottom < own.height;
  const { width, height } = isWithin ? own : { width: box.width + left + right, height: box.height + top + bottom };
  const part = (length: number, whole: number): number => Math.round((length / Math.max(whole, 0.01)) * 100_000);
  return xml('a:srcRect', {
    l: part(left, width),
    t: part(top, height),
    r: part(right, width),
    b: part(bottom, height),
  });
}

/** What a style changes about the colours of a picture. */
export function pictureEffects(properties: Properties): (XmlElement | undefined)[] {
  const mode = properties.get('draw:color-mode');
  const isWatermark = mode === 'watermark';
  const part = (name: string): number => Math.round((share(properties.get(name)) ?? 0) * 100_000);
  // A watermark has a fixed brightness and contrast, which replace the values of the style.
  const bright = isWatermark ? 50_000 : part('draw:luminance');
  const contrast = isWatermark ? -70_000 : part('draw:contrast');
  const opacity = share(properties.get('draw:image-opacity') ?? properties.get('draw:opacity')) ?? 1;
  // The places in the list are fixed, and an effect that does not apply leaves undefined there.
  return [
    opacity < 1 ? xml('a:alphaModFix', { amt: Math.round(Math.max(opacity, 0) * 100_000) }) : undefined,
    mode === 'mono' ? xml('a:biLevel', { thresh: 50_000 }) : undefined,
    mode === 'greyscale' ? xml('a:grayscl') : undefined,
    bright || contrast ? xml('a:lum', { bright: bright || undefined, contrast: contrast || undefined }) : undefined,
  ];
}
