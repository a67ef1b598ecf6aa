import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { WatchWindow } from '../WatchWindow.ts';
import type { RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.FormulasTab', {
  textTab: 'Formulas',
  capWatch: 'Watch cells',
  tipWatch: 'Keep an eye on the selected cells',
  capWindow: 'Watched cells',
  tipWindow: 'Show the values of the watched cells',
});

export const formulasTab = (): RibbonTab => ({
  action: 'formulas',
  caption: t.textTab,
  dataHintTitle: 'M',
  groups: [['watchcells watchwindow']],
  commands: {
    watchcells: { icon: 'btn-watch-add', hint: t.tipWatch, caption: t.capWatch, run: (api) => api.kwe_addWatches() },
    watchwindow: {
      icon: 'btn-watch',
      hint: t.tipWindow,
      caption: t.capWindow,
      run: (api) => void new WatchWindow(api).show(),
    },
  },
});
