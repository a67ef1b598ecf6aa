import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { toolbarTexts } from '../../../../../documenteditor/main/app/view/toolbar/texts.ts';
import type { Api } from '../../engine.ts';
import type { RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.ViewTab', {
  capFreeze: 'Freeze panes',
  tipFreeze: 'Keep rows and columns in sight while the others scroll',
  textFreezeCell: 'At the active cell',
  textFreezeRow: 'Top row',
  textFreezeColumn: 'First column',
  textUnfreeze: 'Unfreeze',
  capGridlines: 'Gridlines',
  capHeadings: 'Headings',
  capZeros: 'Zeros',
  tipZeros: 'Show zeros',
  capFormulas: 'Formulas',
  tipFormulas: 'Show formulas in place of their results',
});

const viewOf = (api: Api) => api.view.sheet?.getSheetView();

export const viewTab = (): RibbonTab => ({
  action: 'view',
  caption: toolbarTexts.textTabView,
  dataHintTitle: 'W',
  groups: [['zoomin zoomout'], ['freeze'], ['gridlines headings zeros showformulas'], ['uitheme viewoptions']],
  commands: {
    freeze: {
      icon: 'btn-freezepanes',
      hint: t.tipFreeze,
      caption: t.capFreeze,
      isOn: (api) => api.kwe_isFrozen(),
      menu: [
        { caption: t.textFreezeCell, run: (api) => api.kwe_freezeAtCell() },
        { caption: t.textFreezeRow, run: (api) => api.kwe_freezePanes(1, 0) },
        { caption: t.textFreezeColumn, run: (api) => api.kwe_freezePanes(0, 1) },
        { caption: t.textUnfreeze, run: (api) => api.kwe_freezePanes(0, 0) },
      ],
    },
    gridlines: {
      icon: 'btn-border-all',
      hint: t.capGridlines,
      caption: t.capGridlines,
      run: (api, isOn) => api.kwe_setGridlines(isOn),
      isOn: (api) => viewOf(api)?.kwe_getShowGridLines() ?? true,
    },
    headings: {
      icon: 'btn-select-range',
      hint: t.capHeadings,
      caption: t.capHeadings,
      run: (api, isOn) => api.kwe_setHeadings(isOn),
      isOn: (api) => viewOf(api)?.kwe_getShowRowColHeaders() ?? true,
    },
    zeros: {
      icon: 'btn-zeros',
      hint: t.tipZeros,
      caption: t.capZeros,
      run: (api, isOn) => api.kwe_setZeros(isOn),
      isOn: (api) => viewOf(api)?.kwe_getShowZeros() ?? true,
    },
    showformulas: {
      icon: 'btn-formulas',
      hint: t.tipFormulas,
      caption: t.capFormulas,
      run: (api, isOn) => api.kwe_setShowFormulas(isOn),
      isOn: (api) => viewOf(api)?.kwe_getShowFormulas() ?? false,
    },
  },
});
