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

const select = (presentation: CPresentation, index: number): void => {
  presentation.leaveText();
  const { cSld, graphicObjects } = presentation.Slides[presentation.CurPage]!;
  graphicObjects.resetSelection();
  graphicObjects.selectObject(cSld.spTree[index]!, presentation.CurPage);
};
const shown = ({ Slides }: CPresentation): unknown =>
  Slides.map(({ cSld }) => cSld.spTree.map((drawing) => [drawing.getContentText(), Math.round(drawing.getFrame().x)]));

test('what was recorded on slides does the same again', async () => {
  const use = (presentation: CPresentation) => useRecorder(presentation, () => new SlideMacroWriter(presentation));
  const slide = box(p('a')) + box(p('b'));
  const presentation = openSlide(slide);
  const { recorder, getScript } = use(presentation);
  await recorder.start();
  presentation.duplicateSlide(0);
  select(presentation, 1);
  presentation.EnterText('new');
  presentation.SwitchText('Bold');
  presentation.showSlide(0);
  presentation.AddTable(2, 1);
  const size = { width: 60, height: 40 };
  presentation.AddNewDrawing(() => newChart(c_oKweChartTypeSettings.pie, { x: 0, y: 0, ...size }), 60, 40);
  recorder.stop();
  const script = getScript();

  const other = openSlide(slide);
  const { ends } = use(other);
  other.runAction(0, () => {
    interpret(module, script, makeApi() as Wrapper);
    for (const end of ends) end();
  });
  expect(shown(other)).toEqual(shown(presentation));
  expect(other.Slides).toHaveLength(2);
});
