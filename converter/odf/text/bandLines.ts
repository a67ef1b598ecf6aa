import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { borderLine, points } from '../base/measures.ts';
import type { Properties } from '../base/StyleSheet.ts';
import { addToParagraph } from './order.ts';
import { borderElement } from './paragraphProperties.ts';

/** The most that lies between a line and its text, in points. */
const mostRoom = 31;

/**
 * Headers and footers have no lines of their own here: those above and below them are drawn at their first and last paragraph, as far
 * below the text as their room reaches. The heights are in points, also that of the room between text and lines, which comes back.
 */
export function drawBandLines(
  blocks: readonly XmlElement[],
  look: Properties,
  { height, textHeight }: { readonly height: number; readonly textHeight: number },
): number {
  let added = 0;
  for (const side of ['top', 'bottom']) {
    const block = side === 'top' ? blocks[0] : blocks[blocks.length - 1];
    const line = borderLine(look.side('fo:border', side));
    if (!line?.width || block?.name !== 'w:p') continue;
    const padding = Math.max(points(look.side('fo:padding', side)) ?? 0, 0);
    const wanted = side === 'top' ? padding : Math.max(padding, height - textHeight);
    const room = Math.min(Math.round(wanted), mostRoom);
    added += room;
    const border = borderElement(`w:${side}`, line, room);
    const others =
      block
        .child('w:pPr')
        ?.child('w:pBdr')
        ?.children.filter(({ name }) => name !== border.name) ?? [];
    addToParagraph(block, xml('w:pBdr', {}, side === 'top' ? [border, ...others] : [...others, border]));
  }
  return added;
}
