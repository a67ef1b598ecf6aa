import { artFormOf, ShapeType } from '../../escher/shapeTypes.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';

/** The names of forms for letters, in the order of their numbers; those without a name go by the number. */
const names = (
  'plain-text stop triangle-up triangle-down chevron-up chevron-down - - arch-up-curve arch-down-curve circle-curve ' +
  'open-circle-curve arch-up-pour arch-down-pour circle-pour open-circle-pour curve-up curve-down fade-up-and-right ' +
  'fade-up-and-left wave - - - inflate - - - - - - - fade-right fade-left fade-up fade-down slant-up slant-down'
).split(' ');

/** The form into which the letters of a shape are bent, where the shape is nothing but letters. */
export function letterForm(shape: OdfElement): string | undefined {
  const geometry = shape.child('draw:enhanced-geometry');
  if (geometry?.get('draw:text-path') !== 'true') return undefined;
  const [, name = '', number = ''] = /^(?:fontwork-(.*)|mso-spt(\d+))$/.exec(geometry.get('draw:type') ?? '') ?? [];
  return artFormOf(number ? Number(number) : ShapeType.firstArt + names.indexOf(name)) ?? 'textPlain';
}

/**
 * Gives the letters of a shape on a slide or a sheet its form and its fill.
 * @param size in half points
 */
export function bendLetters(
  form: string,
  body: XmlElement,
  paragraphs: readonly XmlElement[],
  fill: XmlElement,
  size: number,
): void {
  body.set('wrap', 'none');
  body.children.unshift(xml('a:prstTxWarp', { prst: form }, xml('a:avLst')));
  const runs = paragraphs.flatMap(({ children }) => children.filter(({ name }) => name === 'a:r'));
  for (const look of runs.flatMap((run) => run.child('a:rPr') ?? [])) {
    look.set('sz', size * 50);
    look.children = [fill, ...look.children.filter(({ name }) => !/^a:(ln|\w+Fill)$/.test(name))];
  }
}
