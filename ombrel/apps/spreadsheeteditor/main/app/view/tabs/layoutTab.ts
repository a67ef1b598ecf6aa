import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { toolbarTexts } from '../../../../../documenteditor/main/app/view/toolbar/texts.ts';
import { showHeaderDialog } from '../headerDialog.ts';
import { showPageDialog, showTitlesDialog } from '../pageDialog.ts';
import type { RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.LayoutTab', {
  capPage: 'Page setup',
  tipPage: 'Paper, margins, size, header and footer',
  capArea: 'Print area',
  tipArea: 'Print some cells alone',
  textSet: 'Print the selected cells alone',
  textAdd: 'Print the selected cells too',
  textClear: 'Print the whole sheet',
  capBreaks: 'Breaks',
  tipBreaks: 'Say where pages begin',
  textInsert: 'Begin a page at the active cell',
  textRemove: 'Begin none there',
  textReset: 'Remove all breaks',
  capHeader: 'Header and footer',
  tipHeader: 'Write above and below the cells on paper',
  capTitles: 'Titles',
  tipTitles: 'Repeat rows and columns on each page',
});

export const layoutTab = (): RibbonTab => ({
  action: 'layout',
  caption: toolbarTexts.textTabLayout,
  dataHintTitle: 'L',
  groups: [['pagesetup printarea breaks printtitles headerfooter'], ['themecolors themefonts']],
  commands: {
    pagesetup: { icon: 'btn-page-setup', hint: t.tipPage, caption: t.capPage, run: showPageDialog },
    printarea: {
      icon: 'btn-print-area',
      hint: t.tipArea,
      caption: t.capArea,
      menu: [
        { caption: t.textSet, run: (api) => api.kwe_setPrintArea('set') },
        { caption: t.textAdd, run: (api) => api.kwe_setPrintArea('add') },
        { caption: t.textClear, run: (api) => api.kwe_setPrintArea('clear') },
      ],
    },
    breaks: {
      icon: 'btn-page-breaks',
      hint: t.tipBreaks,
      caption: t.capBreaks,
      menu: [
        { caption: t.textInsert, run: (api) => api.kwe_changeBreak('insert') },
        { caption: t.textRemove, run: (api) => api.kwe_changeBreak('remove') },
        { caption: t.textReset, run: (api) => api.kwe_changeBreak('reset') },
      ],
    },
    headerfooter: { icon: 'btn-editheader', hint: t.tipHeader, caption: t.capHeader, run: showHeaderDialog },
    printtitles: { icon: 'btn-table-header', hint: t.tipTitles, caption: t.capTitles, run: showTitlesDialog },
  },
});
