import { TextFormFormatType } from '../../common/base/codes/binary/documentControls.ts';
import type { CTextFormFormat } from './CTextFormFormat.ts';

/** The keyboards that phones have: one for texts, and some that are better for a part of them. */
export type KeyboardMode = 'text' | 'numeric' | 'decimal' | 'tel' | 'email' | 'url';

const onlyDigits = /^[-\d[\]{}()?*+|^$,\s]*$/;
const letterClass = /\\[DSWw]|\\[pP]\{|[a-z]/i;

/** The keyboard on which all can be written that a format takes. */
export function keyboardFor(format: CTextFormFormat): KeyboardMode {
  const signs = format.GetSymbols();
  switch (format.GetType()) {
    case TextFormFormatType.Digit:
      if (!signs) return 'numeric';
      return /^[.,]*$/.test(signs) ? 'decimal' : /^[-+*#()/.\s]*$/.test(signs) ? 'tel' : 'text';
    case TextFormFormatType.Mask:
      // The signs of the mask itself need not be written.
      return /[a*]/.test(format.GetMask().replace(/\\./g, '')) ? 'text' : 'numeric';
    case TextFormFormatType.RegExp: {
      const pattern = format.GetRegExp();
      const plain = pattern.replace(/\\d/g, '0');
      if (pattern.includes('@')) return 'email';
      if (/:\\?\/\\?\//.test(pattern)) return 'url';
      return plain.includes('0') && !letterClass.test(plain) && onlyDigits.test(plain) ? 'numeric' : 'text';
    }
    default:
      return 'text';
  }
}
