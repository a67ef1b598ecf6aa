/*
 * Checks the format brush on clicks that select nothing, in a document of three paragraphs. The
 * owner of the brush is a stub that hands its selection callback to the test, so a click is a call
 * of that handler. The look comes from the first paragraph, made bold and aligned; the second has
 * to take it whole, and the third has to stay plain.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { c_oKweFormatPainterState } from '../../../common/base/codes/formatPainter.ts';
import { g_mouse_button_left, g_mouse_button_right } from '../../../common/view/pointer/events.ts';
import { global_mouseEvent } from '../../../common/view/pointer/mouse.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { FormatBrush } from './FormatBrush.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

test('a click into a paragraph gives it the look that was picked up', () => {
  const document = doc([100, 100], p('bold text'), p('some other words'), p('last'));
  document.RecalculateAllAtOnce(true);
  let click = (): void => undefined;
  const kwe_registerCallback = (_name: string, handler: () => void): void => {
    click = handler;
  };
  const brush = new FormatBrush({ logicDocument: document, sendEvent: () => {}, kwe_registerCallback });
  const [first, second] = document.Content as unknown as Paragraph[];
  first!.SetApplyToAll(true);
  first!.SetParagraphAlign(3);
  document.MoveCursorToStartPos();
  document.SelectRange(0, 0);
  document.FormatText({ Bold: true });
  document.RemoveSelection();
  first!.SetApplyToAll(false);
  document.MoveCursorToStartPos();
  brush.setPainter(c_oKweFormatPainterState.kOn);
  document.MoveCursorDown();
  document.MoveCursorRight();
  const looks = (): unknown[] =>
    (document.Content as unknown as Paragraph[]).map((one) => {
      const bold: unknown[] = [];
      one.CheckRunContent((run) => {
        // Empty runs and the run of the paragraph's end are left out, so that only runs with
        // content of the text decide.
        if (run.Content.length && !run.IsParaEndRun()) bold.push(run.Pr.Bold === true);
        return false;
      });
      return [one.Pr.Jc, bold.every(Boolean)];
    });
  // The handler reads the button from this shared event, so it has to be set before the click.
  global_mouseEvent.Button = g_mouse_button_right;
  click();
  expect(looks()[1], 'who asks for a menu').toEqual([undefined, false]);
  global_mouseEvent.Button = g_mouse_button_left;
  click();
  expect(second!.GetText().trim()).toBe('some other words');
  expect(looks()).toEqual([
    [3, true],
    [3, true],
    [undefined, false],
  ]);
  // The cursor still stands behind the first letter, and formatting the whole paragraph has left
  // no selection.
  expect([document.IsSelectionUse(), document.getTextBeforeCursor(5)]).toEqual([false, 's']);
  // It was for one.
  document.MoveCursorDown();
  click();
  expect(looks()[2]).toEqual([undefined, false]);
});
