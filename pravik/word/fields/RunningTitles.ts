import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { HeaderFooterPage } from '../headers-footers/CHeaderFooterController.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CFieldInstructionSTYLEREF } from './instructions/CFieldInstructionSTYLEREF.ts';

const fieldsIn = (content: CDocumentContentBase): CFieldInstructionSTYLEREF[] =>
  content.GetAllParagraphs({ All: true }).flatMap((paragraph) =>
    paragraph.GetAllFields().flatMap((field) => {
      const instruction = field.GetInstruction();
      return instruction instanceof CFieldInstructionSTYLEREF ? instruction : [];
    }),
  );

/** The headings that headers and footers repeat: each page shows its own, once all are laid out. */
export class RunningTitles {
  /** The paragraphs that fields ask for, in the order of the text. */
  private readonly titles = new Map<string, readonly Paragraph[]>();
  /** What the fields of each page were last told. */
  private told: readonly ReadonlyMap<CFieldInstructionSTYLEREF, string>[] = [];

  constructor(private readonly document: CDocument) {}

  /** None for a field that nothing answers: it keeps what it showed. */
  get(instruction: CFieldInstructionSTYLEREF): readonly Paragraph[] {
    return this.titles.get(instruction.target) ?? [];
  }

  /**
   * What a field says on a page. While pages are laid out, some headings stand where they will not stay: it goes on saying what
   * it was told.
   */
  textOnPage(instruction: CFieldInstructionSTYLEREF, page: number): string {
    return this.told[page]?.get(instruction) ?? instruction.textOnPage(page);
  }

  includes(paragraph: Paragraph): boolean {
    for (const titles of this.titles.values()) if (titles.includes(paragraph)) return true;
    return false;
  }

  /** The pages have their text: gives those whose headers or footers say something else now. */
  update(shown: Readonly<Record<number, HeaderFooterPage>>): number[] {
    const { document, told } = this;
    const fields = new Map(
      document.SectionsInfo.GetAllHdrFtrs().map((one) => [
        one as object,
        fieldsIn(one.Content as CDocumentContentBase),
      ]),
    );
    const asked = [...fields.values()].flat();
    if (!asked.length && !told.length) return [];
    this.titles.clear();
    const paragraphs = asked.length ? document.GetAllParagraphs({ All: true }) : [];
    for (const field of asked)
      if (!this.titles.has(field.target)) this.titles.set(field.target, field.findMeant(paragraphs));
    this.told = document.Pages.map((_, page) => {
      const { Header = null, Footer = null } = shown[page] ?? {};
      const own = [Header, Footer].flatMap((one) => (one && fields.get(one)) || []);
      return new Map(own.map((field) => [field, this.get(field).length ? field.textOnPage(page) : '']));
    });
    return this.told.flatMap((texts, page) =>
      [...texts].some(([field, text]) => text !== (told[page]?.get(field) ?? '')) ? page : [],
    );
  }
}
