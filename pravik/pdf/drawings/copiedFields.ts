/*
 * Carries the form fields of copied shapes over the clipboard in a section of their own. Writing
 * makes one record for a field: the index of its shape among the copied drawings, then the field
 * as JSON. Reading looks up that index in each list of copies and ties the field to the shape
 * there, so the copies must stand in the order in which they were written.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { DrawingCopyObject } from '../../exchange/clipboard/slides/DrawingCopyObject.ts';
import type { PayloadSection, SectionReaders } from '../../exchange/clipboard/slides/slidePayload.ts';
import type { NewField } from '../library/types.ts';
import type { CPDFDoc } from '../model/CPDFDoc.ts';
import { isFieldKind } from './formFields.ts';
import { CPdfShape } from './kinds.ts';

const section = 'FormFields';

/** What came over the clipboard may be from anywhere; null for what is no field. */
function readField(text: string): NewField | null {
  try {
    const { kind, name, answer, options, isRequired, hasLines } = JSON.parse(text);
    if (!isFieldKind(kind) || !Array.isArray(options)) return null;
    return {
      kind,
      name: String(name),
      answer: String(answer),
      options: options.map(String),
      isRequired: isRequired === true,
      hasLines: hasLines === true,
    };
  } catch {
    return null;
  }
}

/** Fields that people have drawn are fields in another PDF file, too; elsewhere they are boxes. */
export const copiedFields = methodsOf<CPDFDoc>()({
  writeOwnParts(drawings: readonly CGraphicObjectBase[]): PayloadSection[] {
    const records = drawings.flatMap((drawing, index): PayloadSection['records'][number][] => {
      const field = drawing instanceof CPdfShape ? drawing.formField : null;
      if (!field) return [];
      return [
        (writer) =>
          writer.WriteRecord1(0, field, () => {
            // Drawings without a field are counted too, so that the index fits the whole list of
            // copies.
            writer.WriteULong(index);
            writer.WriteString2(JSON.stringify(field));
          }),
      ];
    });
    return records.length ? [{ name: section, records }] : [];
  },

  readOwnParts(copies: readonly (readonly DrawingCopyObject[])[]): SectionReaders {
    return {
      [section]({ stream }) {
        stream.Skip2(1);
        // The left side is evaluated first, so `stream.cur` already stands behind the length.
        const end = stream.GetULong() + stream.cur;
        const index = stream.GetULong();
        const field = readField(stream.GetString2());
        // Goes to the end even if the field was refused, so that the next record starts in the
        // right place.
        stream.Seek2(end);
        for (const copied of copies) {
          const drawing = copied[index]?.Drawing;
          if (field && drawing instanceof CPdfShape) drawing.setFormField(field);
        }
      },
    };
  },
});
