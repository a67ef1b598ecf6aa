/*
 * Builds small text documents and describes where their elements ended up on the pages. `p`
 * returns a function that makes its paragraph only once it gets a document, so `doc` can create
 * the document first and then hand it to the parts in order. `doc` itself calls no layout, while
 * `layoutOf` reads `Pages`, so the document has to be laid out between the two.
 */
import { g_oDocumentDefaultTextPr } from '#pravik/common/formatting/defaults.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';
import type { CDocumentContentElementBase } from '#pravik/word/document/CDocumentContentElementBase.ts';
import { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { CStyles } from '#pravik/word/styles/CStyles.ts';
import { styles } from './textFlow.ts';

// Text documents, built by short functions: `doc(p('hello'), p('world', ({ Pr }) => (Pr.Jc = align_Center)))`.

type Build<T> = (document: CDocument) => T;

export const p =
  (text: string, change?: (paragraph: Paragraph) => void): Build<Paragraph> =>
  (document) => {
    const paragraph = new Paragraph(document);
    if (text) {
      const run = paragraph.createRun();
      run.AddText(text);
      paragraph.AddToContent(0, run);
    }
    // Comes last, so that `change` finds the run with the text already in the paragraph.
    change?.(paragraph);
    return paragraph;
  };

/** A document of these elements; its pages are as large as asked, without margins. */
export function doc(size: [width: number, height: number], ...parts: Build<CDocumentContentElementBase>[]): CDocument {
  const document = new CDocument();
  document.Styles = { ...styles, Default: { TextPr: g_oDocumentDefaultTextPr } } as unknown as CStyles;
  document.SectPr.SetPageSize(...size);
  document.SectPr.SetPageMargins(0, 0, 0, 0);
  document.Internal_Content_RemoveAll();
  for (const build of parts) document.Internal_Content_Add(document.Content.length, build(document), false);
  document.SectionsInfo.SetNeedUpdate();
  return document;
}

/** What stands where: a line for each column of each page, with the elements and their lines. */
export function layoutOf(document: CDocument): string[] {
  return document.Pages.flatMap((page, index) =>
    page.Sections.flatMap((section) =>
      section.Columns.map((column, at) => {
        const elements = document.Content.slice(column.Pos, column.EndPos + 1).flatMap((element, offset) => {
          if (!element.IsParagraph()) return [`#${column.Pos + offset}`];
          const own = element.GetElementPageIndex(index, at, section.Columns.length, section.Index);
          const lines = (element as Paragraph).Pages[own];
          return lines && lines.EndLine >= lines.StartLine
            ? [`${column.Pos + offset}:${lines.StartLine}-${lines.EndLine}`]
            : [];
        });
        return `${index}.${at} ${elements.join(' ')}`;
      }),
    ),
  );
}
