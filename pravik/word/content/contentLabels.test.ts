/*
 * Clicks on the number of a list item and checks what commands then act on. The same tests run for
 * text in the body, in a table cell and in a header, since the selection of numbers is kept by
 * whichever text has the cursor. Each test calls open, which builds a fresh document with two
 * items and leaves their numbers selected.
 */
import { afterEach, beforeAll, describe, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { table } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { hdrftr_Header } from '../../common/base/codes/binary/documentProperties.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { CDocument } from '../document/CDocument.ts';
import '../index.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';

beforeAll(useFontPack);
afterEach(() => setHistory(null));

const size = [120, 100] as [number, number];
/**
 * Each place gives the first of two neighbouring paragraphs; the second is reached through Next.
 */
const places: Record<string, () => { document: CDocument; item: Paragraph }> = {
  text: () => {
    const document = doc(size, p('one'), p('two'));
    return { document, item: document.Content[0] as Paragraph };
  },
  cell: () => {
    const document = doc(size, table([100], [['one\ntwo']]), p(''));
    const [row] = (document.Content[0] as CTable).Content;
    return { document, item: row!.Content[0]!.Content.Content[0] as Paragraph };
  },
  header: () => {
    const document = doc(size, p(''));
    document.SectPr.SetPageMargins(0, 30, 0, 0);
    document.RecalculateAllAtOnce(true);
    document.enterHdrFtr(hdrftr_Header, 0);
    document.EnterText('one');
    document.AddNewParagraph();
    document.EnterText('two');
    return { document, item: document.getTargetContent().Content[0] as Paragraph };
  },
};

describe.each(Object.keys(places))(
  'a click on the number of a list item in a %s selects those of its level',
  (name) => {
    const open = (): { document: CDocument; items: readonly Paragraph[] } => {
      const { document, item } = places[name]!();
      document.RecalculateAllAtOnce(true);
      // Set once the text stands, so that the history records the list switches and what follows,
      // not the making of the text.
      setHistory(new CHistory(document));
      const items = [item, item.Next as Paragraph];
      // The list command works at the cursor, so each paragraph has to be made the current one
      // before its turn.
      for (const one of items) {
        one.MoveCursorToStartPos(false);
        one.Document_SetThisElementCurrent(false);
        document.SwitchList('number');
      }
      // The numbers need a layout before their rectangles can be asked for and clicked.
      document.RecalculateAllAtOnce(true);
      const { X, Y, W, H } = items[0]!.getLabelRect()!;
      const event = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
      document.OnMouseDown(event, X + W / 2, Y + H / 2, 0);
      document.OnMouseUp(event, X + W / 2, Y + H / 2, 0);
      // Only the first number was clicked, but two rectangles show that the second item of the
      // level is selected with it.
      expect([document.IsNumberingSelection(), document.getTargetContent().getSelectionRects(0).length]).toEqual([
        true,
        2,
      ]);
      return { document, items };
    };
    const listed = (items: readonly Paragraph[]): boolean[] => items.map((item) => item.GetNumPr()?.IsValid() === true);

    test('formatting is that of the numbers, not of the text', () => {
      const { document, items } = open();
      document.SwitchText('Bold');
      expect(items.map((item) => item.GetNumberingTextPr()?.Bold)).toEqual([true, true]);
      // The text keeps its own look because the bold goes to the list level, not to the
      // paragraphs.
      expect(items.map((item) => item.Get_CompiledPr2(false).TextPr.Bold)).toEqual([false, false]);
    });

    test('a drag from there selects the text', () => {
      const { document, items } = open();
      const [from, to] = items.map((item) => item.getLabelRect()!);
      const event = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
      document.OnMouseDown(event, from!.X + 1, from!.Y + 2, 0);
      // A move of 0.5 is too short for a drag, so the numbers stay selected. The moves to 50 and
      // 90 on the line of the second item start a text selection.
      document.OnMouseMove(event, from!.X + 1.5, from!.Y + 2, 0);
      expect(document.IsNumberingSelection()).toBe(true);
      for (const x of [50, 90]) document.OnMouseMove(event, x, to!.Y + 2, 0);
      document.OnMouseUp(event, 90, to!.Y + 2, 0);
      expect(document.GetSelectedText(false)?.trim()).toMatch(/^1\.\tone\s+2\.\ttwo$/);
    });

    // Undo must bring back the selection of the numbers as well as the list, because the typing
    // that follows relies on it. The typed letter then lands before the text of the clicked item,
    // giving "xone", and the second item keeps its number.
    test('Delete takes all of them away, typing only the one that was clicked', () => {
      const { document, items } = open();
      document.removeAtCursor(1, false);
      expect(listed(items)).toEqual([false, false]);
      document.Document_Undo();
      expect([listed(items), document.IsNumberingSelection()]).toEqual([[true, true], true]);
      document.EnterText('x');
      expect([listed(items), items[0]!.GetText().trim()]).toEqual([[false, true], 'xone']);
    });
  },
);
