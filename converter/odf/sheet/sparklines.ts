/*
 * Turns the sparkline groups of an ODF sheet into an x14 extension element for a spreadsheet in
 * Office Open XML. Each group becomes one element with its settings as attributes, then its
 * colours, then its lines. Groups without lines drop out, and without groups no extension is
 * written.
 */
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { hexColor, points } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { referenceToA1 } from './formulas.ts';

const extension = '{05C60535-1F16-4fd2-B633-F4F36F0B64E0}';
const marks = ['markers', 'high', 'low', 'first', 'last', 'negative'] as const;
/**
 * The order here is the order of the written elements, which the x14 schema fixes as a sequence.
 */
const colors = ['series', 'negative', 'axis', 'markers', 'first', 'last', 'high', 'low'] as const;

const inCapitals = (word: string): string => word[0]!.toUpperCase() + word.slice(1);

/** Small charts within cells; nothing for a sheet without any. */
export function sparklineExtension(table: OdfElement): XmlElement | undefined {
  const groups = (table.child('calcext:sparkline-groups')?.children ?? []).flatMap((group) => {
    const lines = Array.from(group.descendants('calcext:sparkline'), (line) => {
      // The sheet name goes, up to the last "!", since the place of a sparkline is a cell of its
      // own sheet: Sheet1!B2 becomes B2. The data range keeps its sheet.
      const cell = referenceToA1(line.get('calcext:cell-address') ?? '').replace(/^.*!/, '');
      const data = referenceToA1(line.get('calcext:data-range') ?? '');
      return xml('x14:sparkline', {}, xml('xm:f', {}, data), xml('xm:sqref', {}, cell));
    });
    if (lines.length === 0) return [];
    const get = (name: string): string | undefined => group.get(`calcext:${name}`);
    const type = get('type');
    // Only marks set to exactly "true" become attributes; the others are absent, not 0.
    const shown = marks.flatMap((mark) => (get(mark) === 'true' ? [[mark, 1] as const] : []));
    return xml(
      'x14:sparklineGroup',
      {
        lineWeight: points(get('line-width')),
        type: type === 'column' ? 'column' : type === 'stacked' ? 'stacked' : undefined,
        displayEmptyCellsAs: get('display-empty-cells-as') ?? 'gap',
        ...Object.fromEntries(shown),
        displayXAxis: get('display-x-axis') === 'true' ? 1 : undefined,
      },
      colors.flatMap((name) => {
        const color = hexColor(get(`color-${name}`));
        // The leading FF is full opacity, so 376092 becomes FF376092. A missing colour gives no
        // element.
        return color ? xml(`x14:color${inCapitals(name)}`, { rgb: `FF${color}` }) : [];
      }),
      xml('x14:sparklines', {}, lines),
    );
  });
  return groups.length > 0 ? xml('ext', { uri: extension }, xml('x14:sparklineGroups', {}, groups)) : undefined;
}
