/*
 * Offers two forms for printing: one for the page setup of the sheet, one for the rows and columns
 * repeated on each page. Each reads the present options from the api, shows them as fields with
 * checks, and writes back when the form is confirmed. The page setup keeps the options it started
 * from and compares the answers with them, so that values which the form can't show exactly, such
 * as odd paper or a header made by hand, survive when nobody touches them.
 */
import { st_pagesetuporientation as Orientation } from '#pravik/common/base/codes/binary/chartBinary.ts';
import { PrintedComments } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.PageDialog', {
  textTitle: 'Page setup',
  textOrientation: 'Orientation',
  textPortrait: 'Portrait',
  textLandscape: 'Landscape',
  textPaper: 'Paper',
  textSize: 'Size',
  textScale: 'By percent',
  textFit: 'To fit the pages',
  textPercent: 'Percent of the usual size',
  textWide: 'Pages across (0 for as many as it takes)',
  textHigh: 'Pages down (0 for as many as it takes)',
  textLeft: 'Left margin',
  textRight: 'Right margin',
  textTop: 'Top margin',
  textBottom: 'Bottom margin',
  textCenterX: 'In the middle between left and right',
  textCenterY: 'In the middle between top and bottom',
  textGrid: 'Print gridlines',
  textHeadings: 'Print row and column headings',
  textBlack: 'Black and white',
  textComments: 'Print comments behind the sheet',
  textFirst: 'Number of the first page, or nothing to count on',
  textHeader: 'Header',
  textFooter: 'Footer',
  textKeep: 'As it is',
  textNothing: 'Nothing',
  textPage: 'Page 1',
  textPages: 'Page 1 of 9',
  textSheet: 'Name of the sheet',
  textFile: 'Name of the file',
  textDate: 'Date',
  errorPercent: 'Type a number from 10 to 400',
  errorPages: 'Type a whole number from 0 to 999',
  errorFirst: 'Type a whole number from 1 to 32767, or nothing',
  textTitles: 'On each page',
  textRows: 'Rows, such as 1:2',
  textColumns: 'Columns, such as A:A',
  errorTitles: 'Type whole rows or columns, or nothing',
});

/**
 * Pairs of a stored paper size and its label, in the order in which the list shows them. A size
 * that isn't here gets an extra entry in `showPageDialog`.
 */
export const papers = [
  [9, 'A4'],
  [8, 'A3'],
  [11, 'A5'],
  [1, 'Letter'],
  [5, 'Legal'],
] as const;
/** Ready texts for the middle of headers and footers. */
const ready = [
  ['textNothing', ''],
  ['textPage', '&C&P'],
  ['textPages', '&C&P / &N'],
  ['textSheet', '&C&A'],
  ['textFile', '&C&F'],
  ['textDate', '&C&D'],
] as const;
/**
 * Marks a header or footer that is none of the ready texts. An empty text couldn't do so, since it
 * already means that there is no header.
 */
const asItIs = '\0';

/**
 * What the form hands back. Numbers typed as text stay strings until the handler reads them with
 * `numberOf`. A margin may be null, and then the old one is kept.
 */
interface Values {
  readonly orientation: number;
  readonly paperSize: number;
  readonly sizing: 'scale' | 'fit';
  readonly scale: string;
  readonly fitToWidth: string;
  readonly fitToHeight: string;
  readonly left: number | null;
  readonly right: number | null;
  readonly top: number | null;
  readonly bottom: number | null;
  readonly horizontalCentered: boolean;
  readonly verticalCentered: boolean;
  readonly gridLines: boolean;
  readonly headings: boolean;
  readonly blackAndWhite: boolean;
  readonly hasComments: boolean;
  readonly first: string;
  readonly header: string;
  readonly footer: string;
}

/** Asks how the sheet is printed. */
export function showPageDialog(api: Api): void {
  if (!api.canEdit()) return;
  // Read once, as the form opens. The handler compares the answers with this, not with a later
  // state.
  const now = api.kwe_getPageOptions();
  // Text that can't be read becomes NaN, which fails every comparison in `between` and so ends in
  // the error message.
  const numberOf = (text: string): number => api.kwe_readNumber(text) ?? Number.NaN;
  // Makes the check of a field: true if the number lies within both ends, which count as allowed,
  // or else the message. With 0, 999 and `isWhole`, 999 passes, while 2.5 and 1000 don't.
  const between =
    (from: number, to: number, error: string, isWhole = false) =>
    (text: string): true | string => {
      const value = numberOf(text);
      return (value >= from && value <= to && (!isWhole || Number.isInteger(value))) || error;
    };
  const margin = (label: string, value: number) => ({ label, value, longest: 200 });
  const isFitted = ({ sizing }: Values): boolean => sizing === 'fit';
  const pages = (label: string, value: number) => ({
    label,
    value: String(value),
    inputMode: 'decimal' as const,
    isShown: isFitted,
    check: between(0, 999, t.errorPages, true),
  });
  // Paper stands unless the file says that it lies.
  const orientation = Orientation[now.orientation === Orientation['landscape'] ? 'landscape' : 'portrait']!;
  // Some paper has a size and no name.
  const paperSize = now.paperWidth === null ? now.paperSize : 0;
  // False for a size outside the list, and for the 0 that stands for paper with its own width. The
  // list then starts with an entry that keeps the paper, and the handler sends a size only if
  // another entry was picked.
  const known = papers.some(([size]) => size === paperSize);
  // Builds the list for a header or footer. `&C&P` is a ready text and gets selected as such.
  // `&LDraft` isn't, so the list gains the entry `asItIs`, opens on it, and the handler leaves the
  // old text alone unless something else is chosen.
  const line = (label: string, text: string) => {
    const lines = ready.map(([name, code]) => [code, t[name]] as const);
    const isReady = lines.some(([code]) => code === text);
    return {
      label,
      value: isReady ? text : asItIs,
      options: isReady ? lines : [[asItIs, t.textKeep] as const, ...lines],
    };
  };
  new FormDialog<Values>(
    t.textTitle,
    {
      orientation: {
        label: t.textOrientation,
        value: orientation,
        options: [
          [Orientation['portrait']!, t.textPortrait],
          [Orientation['landscape']!, t.textLandscape],
        ],
      },
      paperSize: {
        label: t.textPaper,
        value: paperSize,
        options: known ? papers : [[paperSize, t.textKeep], ...papers],
      },
      sizing: {
        label: t.textSize,
        value: now.isFitted ? 'fit' : 'scale',
        options: [
          ['scale', t.textScale],
          ['fit', t.textFit],
        ],
      },
      scale: {
        label: t.textPercent,
        value: String(now.scale),
        inputMode: 'decimal',
        isShown: (values) => !isFitted(values),
        check: between(10, 400, t.errorPercent),
      },
      fitToWidth: pages(t.textWide, now.fitToWidth),
      fitToHeight: pages(t.textHigh, now.fitToHeight),
      left: margin(t.textLeft, now.left),
      right: margin(t.textRight, now.right),
      top: margin(t.textTop, now.top),
      bottom: margin(t.textBottom, now.bottom),
      horizontalCentered: { label: t.textCenterX, value: now.horizontalCentered },
      verticalCentered: { label: t.textCenterY, value: now.verticalCentered },
      gridLines: { label: t.textGrid, value: now.gridLines },
      headings: { label: t.textHeadings, value: now.headings },
      blackAndWhite: { label: t.textBlack, value: now.blackAndWhite },
      hasComments: { label: t.textComments, value: now.cellComments === PrintedComments.atEnd },
      first: {
        label: t.textFirst,
        value: now.useFirstPageNumber ? String(now.firstPageNumber) : '',
        inputMode: 'decimal',
        // Blank text passes before the range is looked at, as it switches `useFirstPageNumber` off
        // in the handler.
        check: (text) => !text.trim() || between(1, 32_767, t.errorFirst, true)(text),
      },
      header: line(t.textHeader, now.oddHeader),
      footer: line(t.textFooter, now.oddFooter),
    },
    ({ sizing, header, footer, first, hasComments, paperSize: paper, ...values }) => {
      // What a field rounds isn't a change.
      const length = (name: 'left' | 'right' | 'top' | 'bottom'): number => {
        const typed = values[name] ?? now[name];
        // An old margin of 17.78 that comes back as 17.8 differs by 0.02, so 17.78 stays. 18
        // differs by 0.22 and is taken.
        return Math.abs(typed - now[name]) < 0.06 ? now[name] : typed;
      };
      // The answers are spread first, so that the lines after them can replace raw texts by
      // numbers; in another order the strings would win. Comments are sent only if the box was
      // switched: a sheet that prints them in some third way shows an empty box and keeps its way.
      api.kwe_setPageOptions({
        ...values,
        orientation: values.orientation === orientation ? now.orientation : values.orientation,
        scale: numberOf(values.scale),
        fitToWidth: numberOf(values.fitToWidth),
        fitToHeight: numberOf(values.fitToHeight),
        left: length('left'),
        right: length('right'),
        top: length('top'),
        bottom: length('bottom'),
        ...(paper !== paperSize && { paperSize: paper }),
        ...(header !== asItIs && { oddHeader: header }),
        ...(footer !== asItIs && { oddFooter: footer }),
        isFitted: sizing === 'fit',
        ...(hasComments !== (now.cellComments === PrintedComments.atEnd) && {
          cellComments: hasComments ? PrintedComments.atEnd : PrintedComments.none,
        }),
        useFirstPageNumber: first.trim() !== '',
        ...(first.trim() && { firstPageNumber: numberOf(first) }),
      });
    },
  ).show();
}

/** Asks for the rows and columns that each page begins with. */
export function showTitlesDialog(api: Api): void {
  if (!api.canEdit()) return;
  const { rows, columns } = api.kwe_getPrintTitles();
  // Makes the check for rows or for columns. Blank text passes; anything else has to be a range of
  // that kind for `titleRange`.
  const check =
    (isRows: boolean) =>
    (text: string): true | string =>
      !text.trim() || api.titleRange(text, isRows) !== null || t.errorTitles;
  // Both texts go to the api together, even if just one of them was edited, and neither goes if
  // nothing was.
  new FormDialog<{ rows: string; columns: string }>(
    t.textTitles,
    {
      rows: { label: t.textRows, value: rows, cells: { api }, check: check(true) },
      columns: { label: t.textColumns, value: columns, cells: { api }, check: check(false) },
    },
    ({ rows, columns }, isChanged) => isChanged && api.kwe_setPrintTitles(rows, columns),
  ).show();
}
