import type { ContentControl } from '../../controls/ContentControl.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import type { LinkTarget } from '../../fields/LinkTarget.ts';
import type { ParaHyperlink } from '../../fields/ParaHyperlink.ts';

/** Where a menu for a header or a footer was asked for. */
export interface PressedMargin {
  readonly isHeader: boolean;
  readonly page: number;
}

/** A control, or a field of an older form, on which the button went down. */
export interface PressedControl {
  readonly control: ContentControl | CComplexField;
  readonly x: number;
  readonly y: number;
}

/** What a button of the pointer went down on. */
export class Press {
  link: ParaHyperlink | LinkTarget | null = null;
  /** Of the right button alone. */
  margin: PressedMargin | null = null;
  control: PressedControl | null = null;
  /** It was meant for a control, not for the text. */
  isAnswered = false;
}
