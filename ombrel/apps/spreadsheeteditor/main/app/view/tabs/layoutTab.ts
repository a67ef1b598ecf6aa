/*
 * Offers the settings of the printed page, mostly as menus of ready choices beside dialogs for
 * finer ones. A choice pairs a caption with just the page options it stands for; the same options
 * decide whether it is ticked and are sent to the engine when it is picked. Margins, orientation,
 * paper and scale all pass through this one path. The menus are made anew from the engine's
 * current options, so nothing has to be kept in step here.
 */
import type { PageOptions } from '#pravik/cell/api/pagesApi.ts';
import { st_pagesetuporientation as Orientation } from '#pravik/common/base/codes/binary/chartBinary.ts';
import { toolbarTexts } from '../../../../../common/main/app/view/toolbar/texts.ts';
import { loadDialog } from '../../../../../common/main/lib/component/loadPart.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../../engine.ts';
import { papers, showPageDialog, showTitlesDialog } from '../pageDialog.ts';
import { type Command, has, hasCells, type MenuCommand, type RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.LayoutTab', {
  capPage: 'Page setup',
  tipPage: 'Paper, margins, size, header and footer',
  textUsual: 'Usual',
  textNarrow: 'Narrow',
  textWide: 'Wide',
  textUpright: 'Portrait',
  textAcross: 'Landscape',
  capFit: 'Fit',
  tipFit: 'Make the sheet as small as its pages want it',
  textOwnSize: 'Usual size',
  textOneWide: 'All columns on one page',
  textOneHigh: 'All rows on one page',
  textOnePage: 'The whole sheet on one page',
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

/**
 * Options that a choice leaves out are neither compared nor changed. The choices for margins, for
 * example, say nothing about paper, and so can be ticked on any paper.
 */
type Choice = readonly [caption: string, options: Partial<PageOptions>];

/** In millimetres. */
const marginsOf = (side: number, end: number): Partial<PageOptions> => ({
  left: side,
  right: side,
  top: end,
  bottom: end,
});
/**
 * These are inches rounded to tenths of a millimetre: 0.7 inch is 17.78 and becomes 17.8, 0.25
 * inch is 6.35 and becomes 6.4. The comparison in choices has to forgive that rounding.
 */
const margins = (): readonly Choice[] => [
  [t.textUsual, marginsOf(17.8, 19.1)],
  [t.textNarrow, marginsOf(6.4, 19.1)],
  [t.textWide, marginsOf(25.4, 25.4)],
];

/** Settings of the page to choose from; those that it has are ticked. */
function choices(api: Api, list: readonly Choice[]): MenuCommand[] {
  // One reading serves the whole list, so all ticks describe the same state of the page.
  const page = api.kwe_getPageOptions();
  // Paper stands unless the file says that it lies.
  const isAcross = page.orientation === Orientation['landscape'];
  // Works on a copy, and turns any orientation other than landscape into portrait. Without this, a
  // page that names no orientation would have neither entry ticked.
  const now = { ...page, orientation: Orientation[isAcross ? 'landscape' : 'portrait']! };
  // Numbers may differ by less than 0.1, anything else has to be identical. A margin of 17.78 thus
  // matches 17.8, while null matches null alone and not undefined.
  const isSame = (one: unknown, other: unknown): boolean =>
    typeof one === 'number' && typeof other === 'number' ? Math.abs(one - other) < 0.1 : one === other;
  // A choice is ticked only if every option it names agrees. Choices that overlap must therefore
  // differ in at least one option, or two would be ticked at once.
  return list.map(([caption, options]) => ({
    caption,
    isChecked: Object.entries(options).every(([name, value]) => isSame(value, now[name as keyof PageOptions])),
    // Sends the options of the choice alone, not the copy made above, so the assumed portrait
    // never reaches the engine by way of another setting.
    run: () => api.kwe_setPageOptions(options),
  }));
}

/** People look for it among the things to insert, too. */
export const headerCommand = (): Command => ({
  icon: 'btn-editheader',
  hint: t.tipHeader,
  caption: t.capHeader,
  // The dialog is loaded at the first need. If loading yields nothing, the optional call ends
  // quietly and no dialog opens.
  run: async (api) => (await loadDialog(() => import('../headerDialog.ts')))?.showHeaderDialog(api),
});

/**
 * Has no isShown, unlike the tabs that need cells. What makes sense only with cells says so
 * command by command through isOffered.
 */
export const layoutTab = (): RibbonTab => ({
  action: 'layout',
  caption: toolbarTexts.textTabLayout,
  dataHintTitle: 'L',
  groups: [
    ['pagesetup pagemargins pageorientation papersize pagescale'],
    ['printarea breaks printtitles headerfooter'],
    ['themecolors themefonts'],
  ],
  commands: {
    pagesetup: { icon: 'btn-page-setup', hint: t.tipPage, caption: t.capPage, run: showPageDialog },
    pagemargins: {
      icon: 'btn-pagemargins',
      hint: toolbarTexts.capMargins,
      caption: toolbarTexts.capMargins,
      menuFor: (api) => choices(api, margins()),
    },
    pageorientation: {
      icon: 'btn-pageorient',
      hint: toolbarTexts.capOrientation,
      caption: toolbarTexts.capOrientation,
      menuFor: (api) =>
        choices(api, [
          [t.textUpright, { orientation: Orientation['portrait']! }],
          [t.textAcross, { orientation: Orientation['landscape']! }],
        ]),
    },
    papersize: {
      icon: 'btn-pagesize',
      hint: toolbarTexts.capSize,
      caption: toolbarTexts.capSize,
      // A paper from the list also clears a width and height given by hand. For the same reason an
      // entry is ticked only while both are null, even if the number of the paper agrees.
      menuFor: (api) =>
        choices(
          api,
          papers.map(([paperSize, name]) => [name, { paperSize, paperWidth: null, paperHeight: null }]),
        ),
    },
    pagescale: {
      icon: 'btn-fit-page',
      hint: t.tipFit,
      caption: t.capFit,
      isOffered: hasCells,
      // A zero leaves that direction free, so 1 and 0 mean one page wide and as many high as
      // needed. With 1 and 1 set, only the last entry is ticked, as the others fail on one of the
      // counts or on isFitted. A sheet at 90 percent that isn't fitted ticks none.
      menuFor: (api) =>
        choices(api, [
          [t.textOwnSize, { isFitted: false, scale: 100 }],
          [t.textOneWide, { isFitted: true, fitToWidth: 1, fitToHeight: 0 }],
          [t.textOneHigh, { isFitted: true, fitToWidth: 0, fitToHeight: 1 }],
          [t.textOnePage, { isFitted: true, fitToWidth: 1, fitToHeight: 1 }],
        ]),
    },
    printarea: {
      icon: 'btn-print-area',
      hint: t.tipArea,
      caption: t.capArea,
      isOffered: hasCells,
      menu: [
        { caption: t.textSet, run: (api) => api.kwe_setPrintArea('set') },
        { caption: t.textAdd, run: (api) => api.kwe_setPrintArea('add') },
        { caption: t.textClear, isOffered: has('printArea'), run: (api) => api.kwe_setPrintArea('clear') },
      ],
    },
    breaks: {
      icon: 'btn-page-breaks',
      hint: t.tipBreaks,
      caption: t.capBreaks,
      isOffered: hasCells,
      menu: [
        { caption: t.textInsert, run: (api) => api.kwe_changeBreak('insert') },
        { caption: t.textRemove, isOffered: has('break'), run: (api) => api.kwe_changeBreak('remove') },
        { caption: t.textReset, isOffered: has('breaks'), run: (api) => api.kwe_changeBreak('reset') },
      ],
    },
    headerfooter: headerCommand(),
    printtitles: {
      icon: 'btn-table-header',
      hint: t.tipTitles,
      caption: t.capTitles,
      isOffered: hasCells,
      run: showTitlesDialog,
    },
  },
});
