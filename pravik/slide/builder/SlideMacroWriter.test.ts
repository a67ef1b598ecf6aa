/*
 * Checks that a recorded script repeats the same work on slides. Each test records edits on one
 * presentation, runs the script in the interpreter on a second one that began in the same state,
 * and compares the two. The interpreter module and the fonts are loaded once, before the tests.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { useRecorder } from '../../../tests/recorder.ts';
import { c_oKweChartTypeSettings } from '../../common/base/codes/chartTypes.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import { newChart } from '../../common/charts/presets/newChart.ts';
import { interpret, loadInterpreter } from '../../common/scripts/Interpreter.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import { makeApi } from './index.ts';
import { SlideMacroWriter } from './SlideMacroWriter.ts';

let module: Awaited<ReturnType<typeof loadInterpreter>>;
beforeAll(async () => {
  await useFontPack();
  module = await loadInterpreter();
});

/**
 * Takes an index into the drawings of the current slide. Text editing is left and the old
 * selection dropped first, so that just this drawing is selected.
 */
const select = (presentation: CPresentation, index: number): void => {
  presentation.leaveText();
  const { cSld, graphicObjects } = presentation.Slides[presentation.CurPage]!;
  graphicObjects.resetSelection();
  graphicObjects.selectObject(cSld.spTree[index]!, presentation.CurPage);
};
/**
 * Compares by text and by x rounded to whole units, so that tiny differences in position do not
 * count.
 */
const shown = ({ Slides }: CPresentation): unknown =>
  Slides.map(({ cSld }) => cSld.spTree.map((drawing) => [drawing.getContentText(), Math.round(drawing.getFrame().x)]));

const use = (presentation: CPresentation) => useRecorder(presentation, () => new SlideMacroWriter(presentation));

/**
 * The recorder is set up here only for its `ends`. They run after the script but within the same
 * action, so that what they finish still belongs to it.
 */
function runAgain(presentation: CPresentation, script: string): void {
  const { ends } = use(presentation);
  presentation.runAction(0, () => {
    interpret(module, script, makeApi() as Wrapper);
    for (const end of ends) end();
  });
}

test('what was recorded on slides does the same again', async () => {
  const slide = box(p('a')) + box(p('b'));
  const presentation = openSlide(slide);
  const { recorder, getScript } = use(presentation);
  await recorder.start();
  presentation.duplicateSlide(0);
  select(presentation, 1);
  presentation.EnterText('new');
  presentation.SwitchText('Bold');
  // Goes back to the first slide, so the table and the chart have to land there in the second run
  // as well, not on the slide edited before.
  presentation.showSlide(0);
  presentation.AddTable(2, 1);
  const size = { width: 60, height: 40 };
  presentation.AddNewDrawing(() => newChart(c_oKweChartTypeSettings.pie, { x: 0, y: 0, ...size }), 60, 40);
  recorder.stop();
  const script = getScript();

  const other = openSlide(slide);
  runAgain(other, script);
  expect(shown(other)).toEqual(shown(presentation));
  // One slide at the start and one duplicate make two.
  expect(other.Slides).toHaveLength(2);
});

test('layouts of the same name are taken from the theme that was chosen', async () => {
  // Called once for recording and once for the replay, so both begin with two masters whose first
  // layouts share a name and only the theme names differ.
  const open = (): CPresentation => {
    const [master] = openSlide('').slideMasters;
    const presentation = openSlide('');
    presentation.addSlideMaster(master!);
    for (const [index, { Theme, sldLayoutLst }] of presentation.slideMasters.entries()) {
      Theme!.name = `theme ${index}`;
      sldLayoutLst[0]!.cSld.name = 'layout';
    }
    return presentation;
  };
  const themes = ({ Slides }: CPresentation): unknown => Slides.map(({ theme }) => theme?.name);
  const presentation = open();
  const { recorder, getScript } = use(presentation);
  await recorder.start();
  presentation.addSlide(presentation.getLayouts()[1]);
  presentation.changeLayout(presentation.getLayouts()[1]!);
  presentation.addSlide(presentation.getLayouts()[1]);
  recorder.stop();
  const again = open();
  runAgain(again, getScript());
  // The second slide ends on theme 0 after its layout was changed, the third on theme 1. The name
  // of the layout is the same for both, so only the recorded theme can tell them apart.
  expect([themes(presentation), themes(again)]).toEqual(Array(2).fill(['theme 0', 'theme 0', 'theme 1']));
});
