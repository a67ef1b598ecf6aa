import { bool, byte, nested } from '../../base/records/kinds.ts';
import { formatRecord } from '../base/formatRecord.ts';
import { uniFill } from '../fills/CUniFill.ts';
import { styleRef } from '../theme/StyleRef.ts';

export class CBgPr extends formatRecord({ shadeToTitle: bool, Fill: uniFill }) {}

/** What lies behind a slide: a fill of its own, or a background of the theme. */
export class CBg extends formatRecord({
  bwMode: byte,
  bgPr: nested<CBgPr>(() => CBgPr),
  bgRef: styleRef,
}) {}
