import { c_oSerOtherTableTypes } from '../../common/base/codes/binary/documentBinary.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { pptx_content_loader } from '../../common/shapes/binary/pptx_content_loader.ts';
import { pptx_content_writer } from '../../common/shapes/binary/pptx_content_writer.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ItemInput, ItemOutput } from './ItemList.ts';

// What is no part of the text: the theme, from which styles and drawings take colours and fonts.

/** Gives a document its theme, or only the holder of a text that comes to it. */
export function readOtherTable(
  { stream }: ItemInput,
  length: number,
  document: CDocument,
  holder: { theme?: CTheme } = document,
): void {
  items.read(stream, length, (item) => {
    const theme = item === c_oSerOtherTableTypes.DocxTheme ? pptx_content_loader.ReadTheme(null, stream) : null;
    if (!theme) return;
    theme.presentation = document;
    holder.theme = theme;
  });
}

export function writeOtherTable({ memory }: ItemOutput, { theme }: CDocument): void {
  const mark = items.open(memory, c_oSerOtherTableTypes.DocxTheme);
  pptx_content_writer.WriteTheme(memory, theme);
  closeItem(memory, mark);
}
