import { c_oSerHdrFtrTypes } from '../../common/base/codes/binary/documentBinary.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { DocumentTextReader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import { joinConnectors } from '../../common/shapes/binary/drawingNumbers.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { LinkedBoxes } from '../../common/shapes/objects/text/LinkedBoxes.ts';
import type { CComment } from '../annotations/CComment.ts';
import type { ParaComment } from '../annotations/ParaComment.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { SpecialNote } from '../notes/NotesController.ts';
import type { CParaRevisionMove } from '../review/moveMarks.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { HeaderFooter } from '../sections/sectionServices.ts';
import type { CStyle } from '../styles/CStyle.ts';

/** What the tables of one binary tell each other while they are read. */
export class DocReadResult {
  DefpPr: CParaPr | null = null;
  DefrPr: CTextPr | null = null;
  /** Styles by the ids that the file gives them. */
  styles = new Map<string, CStyle>();
  /** Lists by their numbers in the file. */
  numbers = new Map<number, string>();
  /** Lists that were named before they were read. */
  paraNumPrs: { numPr: NumPr; number: number }[] = [];
  DocumentContent: CDocumentContentElementBase[] = [];
  hasRevisions = false;
  EvenAndOddHeaders = false;
  /** Headers and footers in the order of the file, with the slot that each is for. */
  headers: { kind: number; headerFooter: HeaderFooter }[] = [];
  footers: { kind: number; headerFooter: HeaderFooter }[] = [];
  /** Notes by their numbers in the file. */
  readonly footnotes = new Map<number, CFootEndnote>();
  readonly endnotes = new Map<number, CFootEndnote>();
  /** The lines between text and notes of a text that only passes through. */
  readonly separators: { isOfFootnotes: boolean; name: SpecialNote; note: CFootEndnote }[] = [];
  /** Reads the text of shapes. */
  textReader: DocumentTextReader | null = null;
  /** Comments by their numbers in the file. */
  readonly comments = new Map<number, CComment>();
  readonly drawings: CGraphicObjectBase[] = [];
  /** Drawings that stand for elements of older programs. */
  readonly translated: ParaDrawing[] = [];
  /** Where the texts of comments end, by the numbers of the comments. */
  readonly commentEnds = new Map<number, ParaComment>();
  /** Tracked moves whose beginning has been read, by their ids in the file. */
  readonly moveRanges = new Map<number, CParaRevisionMove>();
  /** The note that is being read. */
  note: CFootEndnote | null = null;
  bCopyPaste = false;
  /** Texts that run through several boxes, by their numbers in the file. */
  private readonly linkedTexts = new Map<number, LinkedBoxes>();

  constructor(readonly logicDocument: CDocument | null = null) {}

  /** Puts a header or footer into the slot of a section that it was made for. */
  referToHeader(sectPr: SectPr, index: number, isHeader: boolean): void {
    const entry = (isHeader ? this.headers : this.footers)[index];
    if (!entry) return;
    const { kind, headerFooter } = entry;
    sectPr.Set_HdrFtr(
      isHeader,
      kind === c_oSerHdrFtrTypes.HdrFtr_First,
      kind === c_oSerHdrFtrTypes.HdrFtr_Even,
      headerFooter,
    );
  }

  linkBox(box: CShape, text: number, place: number): void {
    const linked = this.linkedTexts.get(text) ?? new LinkedBoxes(text);
    this.linkedTexts.set(text, linked);
    linked.add(box, place);
  }

  /** Connectors find what they join: those of a group within it, for another one may have the same numbers. */
  joinDrawings(): void {
    for (const drawing of this.drawings) if (drawing instanceof CGroupShape) joinConnectors([drawing]);
    joinConnectors(this.drawings);
  }

  /** Gives the ids of their lists to what has named them by number. One that no list has takes out of lists. */
  resolveNumbers(): void {
    for (const { numPr, number } of this.paraNumPrs) numPr.NumId = this.numbers.get(number) ?? '0';
    this.paraNumPrs = [];
  }

  /** The id that a style has here. */
  styleId(fileId: string): string | undefined {
    return this.styles.get(fileId)?.Id;
  }
}
