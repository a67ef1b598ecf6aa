import { editor } from '../../common/base/globals.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';

/** Hidden text is seen together with the signs that do not print. */
export const isTextHidden = ({ Vanish }: Pick<CTextPr, 'Vanish'>): boolean =>
  Vanish === true && editor?.ShowParaMarks !== true;
