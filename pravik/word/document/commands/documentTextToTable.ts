/*
 * Turns a stretch of paragraphs into a table. Both commands begin with getTextForTable, which
 * gives null where the selection cannot become one. GetConvertTextToTableProps proposes a
 * separator and a size; ConvertTextToTable then parts the paragraphs, takes them out of their
 * content and puts the same objects into the cells. All of that is one edit, made with the
 * tracking of changes set aside.
 */
import { historydescription_Document_ConvertTextToTable } from '../../../common/base/codes/historyDescriptions.ts';
import { c_oKweTextToTableSeparator } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CDocumentContentBase } from '../../content/CDocumentContentBase.ts';
import { withoutReachedEnd } from '../../content/reachedEnd.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import { CKweTextToTableProperties } from '../../interface/CKweTextToTableProperties.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { CTextToTableEngine } from '../../table/CTextToTableEngine.ts';
import type { CDocument } from '../CDocument.ts';

const semicolon = 0x3b;
/** Each column has room for some letters at least, in millimetres. */
const narrowest = 5;

/** Parts a paragraph at its separators, which go. */
function partParagraph(paragraph: Paragraph, engine: CTextToTableEngine): Paragraph[] {
  // CalculateTextToTable leaves the places of the separators here, so the list starts empty for
  // each paragraph.
  engine.ParaPositions = [];
  paragraph.CalculateTextToTable(engine);
  const parts: Paragraph[] = [];
  // Going from the last separator to the first keeps the earlier places valid: a;b;c loses ";c"
  // first and then ";b", and unshift puts the parts back in order.
  for (const position of engine.ParaPositions.reverse()) {
    const next = paragraph.Split(null, position);
    // The separator is the first element of the part that was split off. Empty runs in front of it
    // are passed over.
    next.CheckRunContent((run) => {
      if (!run.Content.length) return false;
      run.Remove_FromContent(0, 1, true);
      return true;
    });
    parts.unshift(next);
  }
  return [paragraph, ...parts];
}

/**
 * Five items in two columns give three rows, the last with one item; it is not filled up here.
 */
function rowsOf<Item>(items: readonly Item[], columns: number): Item[][] {
  return Array.from({ length: Math.ceil(items.length / columns) }, (_, row) =>
    items.slice(row * columns, (row + 1) * columns),
  );
}

/** No field reaches from one cell into another: what it shows stays as text. */
function leaveParagraph(field: CComplexField): void {
  // This is asked after the splitting, when the columns of one line are already separate
  // paragraphs.
  const [begin, end] = [field.GetBeginChar(), field.GetEndChar()].map((char) => char?.GetRun()?.Paragraph);
  if (begin !== end) field.RemoveFieldWrap();
}

export const documentTextToTable = methodsOf<CDocument>()({
  /** The selected paragraphs, or that with the cursor; null where something else is selected as well. */
  getTextForTable(): Paragraph[] | null {
    const first = this.GetCurrentParagraph(false, null, { FirstInSelection: true });
    const last = this.GetCurrentParagraph(false, null, { LastInSelection: true });
    const content = first?.Parent as CDocumentContentBase | null | undefined;
    // An Index counts within one parent, so both ends must share it, or the slice below would be
    // some other stretch.
    if (!first || !last || !content || last.Parent !== first.Parent || !first.bFromDocument) return null;
    const elements = withoutReachedEnd(content.Content.slice(first.Index, last.Index + 1));
    // No table goes on in the next section.
    const isText = elements.every(
      (element) => element.IsParagraph() && (element === elements.at(-1) || !element.GetAllSectPrParagraphs().length),
    );
    return isText ? (elements as Paragraph[]) : null;
  },

  /** What the text looks as if it were meant to be; null where it can be no table. */
  GetConvertTextToTableProps(given?: CKweTextToTableProperties | null): CKweTextToTableProperties | null {
    const text = this.getTextForTable();
    if (!text) return null;
    const properties = given ?? new CKweTextToTableProperties({ Elements: text.map((Element) => ({ Element })) });
    // Given properties keep their separator, and just the size is reckoned again.
    if (!given) {
      const engine = new CTextToTableEngine();
      engine.SetCheckSeparatorMode();
      for (const { Element } of properties.Selected.Elements) Element.CalculateTextToTable(engine);
      // Where the engine reports both signs, the tab wins.
      if (engine.HaveTab()) properties.put_SeparatorType(c_oKweTextToTableSeparator.Tab);
      else if (engine.HaveSemicolon()) {
        properties.put_SeparatorType(c_oKweTextToTableSeparator.Symbol);
        properties.put_Separator(semicolon);
      }
    }
    properties.CalculateTableSize();
    return properties;
  },

  ConvertTextToTable(properties: CKweTextToTableProperties): boolean {
    const text = this.getTextForTable();
    const [first] = text ?? [];
    if (!text || !first) return false;
    const content = first.Parent as CDocumentContentBase;
    const type = properties.get_SeparatorType();
    const engine = new CTextToTableEngine();
    engine.SetConvertMode(type, properties.get_Separator());
    const convert = (): void => {
      const before = first.Get_DocumentPrev() as Paragraph | null;
      // A drop cap is a paragraph in front of its text. Its letters are joined with the text
      // again, and that paragraph then takes the first place in the list.
      if (before?.IsParagraph() && before.Get_FramePr()?.DropCap) {
        this.returnLetters(before, first);
        text[0] = before;
      }
      // Fields are gathered while the paragraphs are whole; the set holds a field once even if two
      // of them name it.
      const fields = new Set(text.flatMap((paragraph) => paragraph.GetAllFields()));
      // Read after a drop cap may have changed the first paragraph, and before the paragraphs
      // leave their content.
      const { Index: index } = text[0]!;
      const width = first.getRoom();
      // The end of a section must not go into a cell, so a new paragraph takes it over and stands
      // behind the table.
      const section = text.at(-1)!.Get_SectionPr() ? content.createParagraph() : null;
      if (section) text.at(-1)!.passSectionPr(section);
      this.RemoveSelection();
      const isByParagraph = type === c_oKweTextToTableSeparator.Paragraph;
      const rows = isByParagraph
        ? rowsOf(text, properties.get_ColsCount())
        : text.map((paragraph) => partParagraph(paragraph, engine));
      for (const field of fields) leaveParagraph(field);
      // The longest row sets the number of columns: rows of three and two parts give three.
      // Paragraphs get the number asked for, even if there are fewer of them.
      const columns = Math.max(isByParagraph ? properties.get_ColsCount() : 1, ...rows.map(({ length }) => length));
      content.Internal_Content_Remove(index, text.length, false);
      if (section) content.Internal_Content_Add(index, section);
      // The room is shared evenly, but with a lower limit: 160 over 4 columns gives 40 each, while
      // 160 over 40 would give 4 and becomes 5.
      const grid = Array.from({ length: columns }, () => Math.max(narrowest, width / columns));
      const table = this.placeTable(content, index, grid, rows.length);
      for (const [at, row] of rows.entries())
        for (const [column, paragraph] of row.entries()) {
          const { Content: cell } = table.Content[at]!.Content[column]!;
          // A moved paragraph takes the place of what the new cell came with. Cells of short rows
          // are not reached and keep theirs.
          cell.Internal_Content_RemoveAll();
          cell.Internal_Content_Add(0, paragraph);
        }
      table.MoveCursorToStartPos(false);
    };
    // The text itself goes into the cells: no rows were added that somebody could reject.
    return this.edit(historydescription_Document_ConvertTextToTable, () => this.changeUntracked(convert));
  },
});
