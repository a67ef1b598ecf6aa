import { fieldtype_SEQ } from '../../common/base/codes/fieldTypes.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CComplexField } from './CComplexField.ts';
import { CFieldInstructionSEQ, type SequenceItem } from './instructions/CFieldInstructionSEQ.ts';

/** Fields in the text of a content. */
export const contentFields = methodsOf<CDocumentContentBase>()({
  /** The fields that count one kind of things, in the order of the text, with the levels of the headings between them. */
  GetAllSeqFieldsByType(id: string): SequenceItem[] {
    const found: SequenceItem[] = [];
    const known = new Set<CComplexField>();
    for (const paragraph of this.GetAllParagraphs({ All: true })) {
      const level = paragraph.GetOutlineLvl();
      if (level !== undefined) found.push(level);
      for (const field of paragraph.GetAllFields()) {
        const instruction = field.CheckType(fieldtype_SEQ) ? field.GetInstruction() : null;
        if (!(instruction instanceof CFieldInstructionSEQ) || !instruction.CheckId(id) || known.has(field)) continue;
        known.add(field);
        found.push(field);
      }
    }
    return found;
  },
});
