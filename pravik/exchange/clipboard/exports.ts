export {
  c_oClipboardPastedFrom,
  c_oKweClipboardDataFormat,
  c_oSpecialPasteProps,
} from '../../common/base/codes/clipboard.ts';
export { CClipboardBase } from './CClipboardBase.ts';
export { CMarkdownConverter } from './CMarkdownConverter.ts';
export { CopyProcessor } from './CopyProcessor.ts';
export { CSpecialPasteHelper, g_specialPasteHelper, SpecialPasteShowOptions } from './CSpecialPasteHelper.ts';
export { g_clipboardBase } from './g_clipboardBase.ts';
export { GetContentFromHtml } from './html/GetContentFromHtml.ts';
export { PasteProcessor } from './PasteProcessor.ts';
