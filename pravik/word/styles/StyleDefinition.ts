import type { ConditionalPart } from './conditionalParts.ts';

/** The values of a style as a plain object: each record in any form that its `Set_FromObject` takes. */
export interface StyleValues extends Partial<Record<ConditionalPart, object>> {
  QFormat?: boolean;
  UiPriority?: number;
  Hidden?: boolean;
  SemiHidden?: boolean;
  UnhideWhenUsed?: boolean;
  TextPr?: object;
  ParaPr?: object;
  TablePr?: object;
  TableRowPr?: object;
  TableCellPr?: object;
}

/** A style as a plain object. The styles that it refers to are named by keys, which its source gives a meaning. */
export interface StyleDefinition extends StyleValues {
  Name: string;
  Type: number;
  BasedOn?: string;
  Next?: string;
  Link?: string;
}
