/*
 * Drives LivePreview with a real slide and the shared History, and stubs only the window and the
 * host's callback registry. Each value goes through the preview into the controller, and the test
 * reads back the resulting width and the number of undo steps. The phases build on each other: the
 * counts are relative to the steps before the first preview, and the two undos restore that state
 * for the last one.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { History } from '../base/globals.ts';
import { kwe_CImgProperty } from '../format/interface/drawingProperties.ts';
import type { CHistory } from '../history/CHistory.ts';
import { LivePreview } from './LivePreview.ts';

beforeAll(useFontPack);

test('a hundred values of a slider are one step to undo; one that was never moved is none', () => {
  const window = new EventTarget();
  vi.stubGlobal('window', window);
  const presentation = openSlide(box(p('One'), { place: [0, 0, 72, 72] }));
  const handlers = new Map<string, () => void>();
  const preview = new LivePreview({
    kwe_registerCallback: (name, handler) => void handlers.set(name, handler),
    layOutChanges: (changes) => presentation.RecalculateByChanges(changes),
  });
  const controller = presentation.getGraphicController(0)!;
  controller.selectAll();
  const width = (): number | null => {
    presentation.Slides[0]!.recalculate();
    return controller.getDrawingProps().Width;
  };
  const set = (Width: number): void => {
    preview.apply(() => controller.setGraphicObjectProps(Object.assign(new kwe_CImgProperty(), { Width })));
  };
  // Index drops with each undo, so this counts the steps in force, not those kept for redo.
  const steps = (): number => (History as CHistory).Index + 1;
  const before = steps();

  preview.start();
  preview.end();
  expect([steps(), (History as CHistory).Can_Redo()]).toEqual([before, false]);

  preview.start();
  // Every value cancels the group of the one before it, so 100 values leave a single step and the
  // width 100.
  for (let value = 1; value <= 100; value++) set(value);
  // Another command ends the preview first.
  handlers.get('kwe_onUserActionStart')!();
  expect([width(), steps()]).toEqual([100, before + 1]);
  // The preview is over by now, so 30 becomes a step of its own: before + 2.
  set(30);
  expect([width(), steps()]).toEqual([30, before + 2]);
  // The first undo goes from 30 back to 100, the second to the 72 points of the box, which are
  // 25.4 mm.
  presentation.Document_Undo();
  presentation.Document_Undo();
  expect([width(), steps()]).toEqual([25.4, before]);

  preview.start();
  set(40);
  // The loss of the pointer ends the preview and keeps 40 as one step; 50 then adds the second.
  window.dispatchEvent(new Event('pointercancel'));
  set(50);
  expect([width(), steps()]).toEqual([50, before + 2]);
  vi.unstubAllGlobals();
});
