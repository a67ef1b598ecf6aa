import { methodsOf } from '../base/methods.ts';
import { g_oDefaultCultureInfo } from '../numbers/culture.ts';
import { decodeText } from '../textImport/codePages.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** What the dialog for plain text asks. None of it needs an open document. */
export const textImportApi = methodsOf<EditorApiBase>()({
  /** Reads bytes in an encoding; what is no sign of it becomes U+FFFD. */
  kwe_decodeBuffer(bytes: Uint8Array, codePage: number, callback: (text: string) => void): void {
    callback(decodeText(bytes, codePage));
  },
  kwe_getDecimalSeparator(): string {
    return g_oDefaultCultureInfo.NumberDecimalSeparator;
  },
  kwe_getGroupSeparator(): string {
    return g_oDefaultCultureInfo.NumberGroupSeparator;
  },
});
