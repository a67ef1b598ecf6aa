import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { inTwips, points, share, twips } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { Properties } from '../base/StyleSheet.ts';

/** Parts of the size of letters, as most fonts have them. */
const lineHeight = 1.15;
const ascent = 0.89;
const capitalHeight = 0.66;

/** Takes the first letters out of the runs of a paragraph, with their looks. */
function takeLetters(runs: XmlElement[], wanted: number): XmlElement[] {
  const taken: XmlElement[] = [];
  let left = wanted;
  for (let at = 0; at < runs.length && left > 0; ) {
    const run = runs[at]!;
    const text = run.child('w:t');
    if (run.name === 'w:bookmarkStart' || run.name === 'w:bookmarkEnd') at++;
    else if (run.name !== 'w:r' || !text || run.children.at(-1) !== text) break;
    else {
      const letters = Array.from(text.text);
      const own = letters.slice(0, left).join('');
      const [look] = run.children[0]?.name === 'w:rPr' ? run.children : [];
      taken.push(xml('w:r', {}, look, xml('w:t', { 'xml:space': 'preserve' }, own)));
      left -= letters.length;
      text.text = text.text.slice(own.length);
      if (text.text === '') runs.splice(at, 1);
      else at++;
    }
  }
  return taken;
}

/**
 * The large letters at the beginning of a paragraph, which stand in a paragraph of their own there. Nothing where a
 * paragraph begins with something else.
 * @param size that of its letters, in points
 */
export function dropCapOf(
  cap: OdfElement | undefined,
  runs: XmlElement[],
  whole: Properties,
  size: number,
  style: XmlElement | undefined,
): XmlElement | undefined {
  const lines = cap?.count('style:lines', 1, 9) ?? 1;
  if (!cap || lines < 2) return undefined;
  const text = runs.map((run) => run.child('w:t')?.text ?? '').join('');
  const isWord = cap.get('style:length') === 'word';
  const letters = takeLetters(
    runs,
    isWord ? Array.from(/^\S*/.exec(text)![0]).length : cap.count('style:length', 1, 9),
  );
  if (letters.length === 0) return undefined;
  const given = whole.get('fo:line-height');
  const line = points(given) ?? size * lineHeight * (share(given) ?? 1);
  // A frame that is a little too high would move one line more.
  const height = line * lines - 0.1;
  const reach = line * (lines - 1);
  const large = Math.round((size + reach / capitalHeight) * 2);
  // The room below the letters is a fifth of their line.
  const raise = Math.round((height * 0.8 - size * ascent - reach) * 2);
  for (const run of letters) {
    const own = run.child('w:rPr')?.children.filter(({ name }) => !/^w:(position|sz|szCs)$/.test(name)) ?? [];
    const isBefore = ({ name }: XmlElement): boolean =>
      /^w:(rStyle|rFonts|bC?s?|iC?s?|caps|smallCaps|d?strike|outline|shadow|emboss|imprint|vanish|color|spacing|w|kern)$/.test(
        name,
      );
    const sizes = [
      xml('w:position', { 'w:val': raise }),
      xml('w:sz', { 'w:val': large }),
      xml('w:szCs', { 'w:val': large }),
    ];
    const look = xml(
      'w:rPr',
      {},
      own.filter(isBefore),
      sizes,
      own.filter((one) => !isBefore(one)),
    );
    run.children = [look, ...run.children.filter(({ name }) => name !== 'w:rPr')];
  }
  const frame = {
    'w:dropCap': 'drop',
    'w:lines': lines,
    'w:hSpace': twips(cap.get('style:distance')) || undefined,
    'w:wrap': 'around',
    'w:vAnchor': 'text',
    'w:hAnchor': 'text',
  };
  const properties = [
    style,
    xml('w:keepNext'),
    xml('w:framePr', frame),
    xml('w:spacing', { 'w:after': 0, 'w:line': inTwips(height), 'w:lineRule': 'exact' }),
    xml('w:textAlignment', { 'w:val': 'baseline' }),
  ];
  return xml('w:p', {}, xml('w:pPr', {}, properties), letters);
}
