import type { BinaryPPTYLoader } from '../../../common/shapes/binary/BinaryPPTYLoader.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CDocument } from '../../../word/document/CDocument.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { CTable } from '../../../word/table/CTable.ts';
import type { DrawingCopyObject } from './DrawingCopyObject.ts';
import type { PayloadSection, SectionReaders } from './slidePayload.ts';
import type { UsualTexts } from './usualTexts.ts';

/** Where copied drawings stood: on slides of the same presentation, in another file, or on a sheet. */
export type CopyOrigin = 'here' | 'elsewhere' | 'sheet';

/** What a presentation takes that stands in none of its texts. */
export interface SlideTarget extends UsualTexts {
  /** Puts copies of text, in a box of its own, of tables and of drawings onto the slide, as one step. */
  addTogether(texts: readonly Paragraph[], tables: readonly CTable[], drawings?: readonly DrawingCopyObject[]): void;
  /** Puts copies of drawings onto the slide. The second ones say themselves what the first take from their slide. */
  addCopies(
    plain: readonly DrawingCopyObject[],
    own: readonly DrawingCopyObject[],
    isOwnLook: boolean,
    origin: CopyOrigin,
  ): void;
  /** Takes links to slides of another presentation out of what comes from there. */
  leaveSlideLinks?(drawings: readonly CGraphicObjectBase[], texts: readonly Paragraph[]): void;
  /** Makes ready what reads drawings for the slides. */
  prepareLoader(loader: BinaryPPTYLoader): void;
  /** What drawings are in files of this kind alone, where they are more than others see. */
  writeOwnParts?(drawings: readonly CGraphicObjectBase[]): PayloadSection[];
  /** Gives that to the copies of them, which have been read before it. */
  readOwnParts?(copies: readonly (readonly DrawingCopyObject[])[]): SectionReaders;
}

/** The presentation; null for a text document. */
export const slidesOf = (document: CDocument): SlideTarget | null =>
  document.IsDocumentEditor() ? null : (document as CDocument & SlideTarget);
