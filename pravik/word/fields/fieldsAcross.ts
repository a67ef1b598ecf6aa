import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CComplexField } from './CComplexField.ts';
import type { ParaFieldChar } from './ParaFieldChar.ts';

/** The fields that begin or end in what is selected of some blocks, with those of their characters that do. */
function fieldsIn(blocks: readonly CDocumentContentElementBase[]): Map<CComplexField, Set<ParaFieldChar>> {
  const found = new Map<CComplexField, Set<ParaFieldChar>>();
  for (const paragraph of blocks.flatMap((block) => block.GetAllParagraphs({ All: true }) as Paragraph[])) {
    const parts = paragraph.Selection.Use
      ? paragraph.getSelectedParts()
      : paragraph.partsBetween(paragraph.Get_StartPos(), paragraph.Get_EndPos(false));
    for (const { run, from, to } of parts)
      for (const element of run.Content.slice(from, to)) {
        const field = element.IsFieldChar() ? (element as ParaFieldChar).GetComplexField() : null;
        if (!field?.IsValid()) continue;
        const chars = found.get(field) ?? new Set();
        found.set(field, chars.add(element as ParaFieldChar));
      }
  }
  return found;
}

/**
 * Removes what is selected of several blocks. A field can begin in one of them and end in another: it goes as a whole, or
 * stays as one. Where one of its ends has gone along with a block, what it showed is left as plain text.
 */
export function removeWithFields(blocks: readonly CDocumentContentElementBase[], remove: () => void): void {
  const fields = fieldsIn(blocks);
  for (const [field, chars] of fields) field.isLeaving = chars.has(field.BeginChar!) && chars.has(field.EndChar!);
  try {
    remove();
  } finally {
    for (const field of fields.keys()) field.isLeaving = false;
  }
  for (const field of fields.keys()) field.dropIfTorn();
}

/** Settling tracked changes can take one end of a field too. */
export function settleWithFields(blocks: readonly CDocumentContentElementBase[], settle: () => void): void {
  const fields = fieldsIn(blocks);
  settle();
  for (const field of fields.keys()) field.dropIfTorn();
}
