import { align_Center, align_Left, align_Right } from './textFormatting.ts';

// The words and numbers of annotations and fields in PDF files. The numbers of line ends stand in changes.

export const LINE_END_TYPE = {
  none: 0,
  openArrow: 1,
  closedArrow: 2,
  diamond: 3,
  square: 4,
  circle: 5,
  rClosedArrow: 6,
  rOpenArrow: 7,
  butt: 8,
  slash: 9,
} as const;

/** How scripts call the alignment of a field. */
export const ALIGN_TYPE = { left: 'left', center: 'center', right: 'right' } as const;

const alignments: Readonly<Record<string, number | undefined>> = {
  [ALIGN_TYPE.left]: align_Left,
  [ALIGN_TYPE.center]: align_Center,
  [ALIGN_TYPE.right]: align_Right,
};
/** The justification that a name stands for; undefined for any other word. */
export const private_GetIntAlign = (name: string): number | undefined =>
  Object.hasOwn(alignments, name) ? alignments[name] : undefined;

/** The pictures of a button: as it is, with the pointer over it, and pressed. */
export const APPEARANCE_TYPES = { normal: 0, rollover: 1, mouseDown: 2 } as const;

/** What the actions of a field answer to. */
export const FORMS_TRIGGERS_TYPES = {
  MouseUp: 0,
  MouseDown: 1,
  MouseEnter: 2,
  MouseExit: 3,
  OnFocus: 4,
  OnBlur: 5,
  Keystroke: 6,
  Validate: 7,
  Calculate: 8,
  Format: 9,
} as const;

/** The kinds of actions, as files call them. */
export const ACTIONS_TYPES = { JavaScript: 'JavaScript' } as const;
