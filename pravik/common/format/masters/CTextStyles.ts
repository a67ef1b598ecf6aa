import { formatRecord } from '../base/formatRecord.ts';
import { textListStyle } from '../text/TextListStyle.ts';

/** How the texts of a slide master look: those of titles, of bodies, and all others. */
export class CTextStyles extends formatRecord({
  titleStyle: textListStyle,
  bodyStyle: textListStyle,
  otherStyle: textListStyle,
}) {}
