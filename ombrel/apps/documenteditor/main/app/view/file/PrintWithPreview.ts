/*
 * Lets a person choose what, on which paper and how to print, and shows a preview of one page. The
 * constructor builds the boxes and hides the rows that don't apply; afterwards the view reports
 * through events, and its owner reads the settings with choices. The number of pages from
 * setPageCount governs the check of page ranges, the print button and the canvas. Printers arrive
 * separately through updateCmbPrinter, and the chosen one decides which sides are offered.
 */
import { c_oKwePrintType, kwe_CAdjustPrint } from '#pravik/common/api/downloadOptions.ts';
import { drawOnPaper, type PrintedPage, paperOf } from '#pravik/common/api/printedPages.ts';
import { paintPage } from '#pravik/word/view/PagePictures.ts';
import { BaseView } from '../../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { ComboBox, type ComboBoxOptions } from '../../../../../common/main/lib/component/fields/ComboBox.ts';
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { element, html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { pageSizes } from '../toolbar/pageChoices.ts';
import { PaperSizeBox } from './PaperSizeBox.ts';
import { pagesOfText } from './pageRange.ts';

const t = texts('DE.Views.PrintWithPreview', {
  textTitle: 'Print',
  txtPrint: 'Print',
  txtWhat: 'Print',
  txtActiveSheet: 'This sheet',
  txtAllSheets: 'All sheets',
  txtSelection: 'The selected cells',
  txtPages: 'Pages',
  txtAllPages: 'All pages',
  txtCurrentPage: 'The current page',
  txtSomePages: 'Some pages',
  txtRange: 'Such as 1-3, 5',
  txtRangeError: 'Type the numbers of pages that there are, such as 1-3, 5',
  txtPaperSize: 'Paper',
  txtOwnSize: 'As in the document',
  txtOrientation: 'Orientation',
  txtAsPage: 'As each page',
  txtPortrait: 'Portrait',
  txtLandscape: 'Landscape',
  txtPrinter: 'Printer',
  txtSides: 'Sides',
  txtOneSide: 'One side',
  txtOneSideDesc: 'Only one side of the paper is printed',
  txtBothSides: 'Both sides',
  txtBothSidesLongDesc: 'The pages turn on the long edge',
  txtBothSidesShortDesc: 'The pages turn on the short edge',
  txtSearching: 'Looking for printers…',
  txtPrevPage: 'Previous page',
  txtNextPage: 'Next page',
  txtPage: 'Page',
  txtOf: 'of {0}',
  txtPreview: 'Page {0} as it is printed',
  txtNothing: 'There is nothing to print.',
});

/** A printer, as the host reports it. */
export interface PrinterRecord {
  name: string;
  paper_supported?: unknown;
  duplex_supported?: boolean;
  color_supported?: boolean;
}

/** Pixels around the page. */
const shadow = 12;

/**
 * The values of the range box; choices and onChoice compare against them, and "some" is the one
 * that needs the typed pages.
 */
type Range = 'all' | 'current' | 'some';

/** The choices for a print: "print:opened", "print:changed" and "print". */
export class PrintWithPreview extends BaseView {
  readonly cmbWhat: ComboBox;
  readonly cmbRange: ComboBox;
  readonly inputPages: InputField;
  readonly cmbPaperSize: PaperSizeBox;
  readonly cmbOrient: ComboBox;
  readonly cmbPrinter: ComboBox & { options: { isWatingForPrinters?: boolean } };
  readonly cmbSides: ComboBox;
  readonly txtNumberPage: InputField;
  readonly btnPrevPage: Button;
  readonly btnNextPage: Button;
  readonly btnPrint: Button;
  private readonly canvas: HTMLCanvasElement;

  /** Pages that nothing moves on stay as large as they are. */
  constructor({ hasSheets, hasPapers }: { hasSheets: boolean; hasPapers: boolean }) {
    super({ alias: 'PrintWithPreview' });
    const row = (name: string, label: string): Markup =>
      html`<label data-row="${name}"><span>${label}</span><span class="${name}"></span></label>`;
    this.setElement(
      element(html`<div class="print-page"><div class="print-settings"><h2>${t.textTitle}</h2>${[
        row('print-what', t.txtWhat),
        row('print-range', t.txtPages),
        row('print-some', t.txtSomePages),
        row('print-paper', t.txtPaperSize),
        row('print-orient', t.txtOrientation),
        row('print-printer', t.txtPrinter),
        row('print-sides', t.txtSides),
      ]}<div class="print-go"></div></div>
      <div class="print-preview"><div class="print-canvas"><canvas role="img"></canvas></div>
        <div class="print-navigation"><span class="print-prev"></span><span class="print-next"></span><span>${t.txtPage}</span><div id="print-number-page" tabindex="-1"></div><span class="print-count"></span></div>
      </div></div>`),
    );
    this.canvas = this.find<HTMLCanvasElement>('canvas')!;
    // Builds one box with its first entry chosen. Each box made here fires "print:changed" when
    // something is selected, so the printer and sides boxes do so as well.
    const combo = (
      name: string,
      ariaLabel: string,
      data: readonly (readonly [unknown, string])[],
      options: ComboBoxOptions = {},
    ): ComboBox => {
      const box = new ComboBox({
        el: this.find(`.${name}`),
        ariaLabel,
        editable: false,
        data: data.map(([value, displayValue]) => ({ value, displayValue })),
        ...options,
      });
      // The boxes for printers and sides start without data and so without a value, until
      // updateCmbPrinter and setCmbSidesOptions fill them.
      if (data.length > 0) box.setValue(data[0]![0]);
      box.on('selected', () => this.onChoice());
      return box;
    };
    const { ActiveSheets, EntireWorkbook, Selection } = c_oKwePrintType;
    this.cmbWhat = combo('print-what', t.txtWhat, [
      [ActiveSheets, t.txtActiveSheet],
      [EntireWorkbook, t.txtAllSheets],
      [Selection, t.txtSelection],
    ]);
    // A hidden row keeps its box and its first value, which choices still reads.
    this.showRow('print-what', hasSheets);
    const ranges: [Range, string][] = [
      ['all', t.txtAllPages],
      ['current', t.txtCurrentPage],
      ['some', t.txtSomePages],
    ];
    this.cmbRange = combo('print-range', t.txtPages, ranges);
    this.inputPages = new InputField({
      el: this.find('.print-some'),
      ariaLabel: t.txtSomePages,
      placeHolder: t.txtRange,
      // The count is read at each check, so the same text can become wrong or right when
      // setPageCount brings another number.
      validation: (text) => pagesOfText(text, this.pageCount) !== null || t.txtRangeError,
    });
    // Papers get a caption and a size but no displayed text yet; that is written by
    // updatePaperSizeMetricUnit, which skips the first entry because it has no size.
    this.cmbPaperSize = new PaperSizeBox({
      el: this.find('.print-paper'),
      ariaLabel: t.txtPaperSize,
      data: [
        { value: '', displayValue: t.txtOwnSize },
        ...pageSizes.map(({ caption, size }) => ({ value: caption, caption, size })),
      ],
    });
    this.cmbPaperSize.setValue('');
    // This box isn't made by combo, so it needs its own listener to report a choice.
    this.cmbPaperSize.on('selected', () => this.onChoice());
    this.cmbOrient = combo('print-orient', t.txtOrientation, [
      [null, t.txtAsPage],
      [false, t.txtPortrait],
      [true, t.txtLandscape],
    ]);
    this.cmbPrinter = combo('print-printer', t.txtPrinter, []);
    // Only a printer that explicitly reports two-sided printing offers it; an unknown ability
    // counts as one side.
    this.cmbPrinter.on('selected', (_box: unknown, record: { isDuplexSupported?: boolean }) =>
      this.setCmbSidesOptions(record.isDuplexSupported === true),
    );
    this.cmbSides = combo('print-sides', t.txtSides, [], {
      itemTemplate: (record) =>
        html`<li id="${record.get('id')}"><a tabindex="-1" role="menuitemcheckbox" aria-checked="false"><span>${record.get('displayValue')}<br><small>${record.get('descValue')}</small></span></a></li>`,
    });
    this.txtNumberPage = new InputField({ el: this.find('#print-number-page'), ariaLabel: t.txtPage, value: '1' });
    this.txtNumberPage._input.inputMode = 'numeric';
    const arrow = (name: string, iconCls: string, hint: string): Button =>
      new Button({ parentEl: this.find(`.${name}`), cls: 'btn-toolbar', iconCls, hint, canFocused: true });
    this.btnPrevPage = arrow('print-prev', 'btn-arrow-left', t.txtPrevPage);
    this.btnNextPage = arrow('print-next', 'btn-arrow-right', t.txtNextPage);
    this.btnPrint = new Button({
      parentEl: this.find('.print-go'),
      cls: 'btn-text-default primary',
      caption: t.txtPrint,
      canFocused: true,
    });
    this.btnPrint.on('click', () => this.onPrint());
    // With no printers and no waiting, this hides both the printer row and the sides row until the
    // host reports something.
    this.updateCmbPrinter('', [], false);
    this.showRow('print-some', false);
    for (const name of ['print-paper', 'print-orient']) this.showRow(name, hasPapers);
  }

  /**
   * Although it stands below the constructor, the field is set right after super returns, before
   * the rest of the constructor runs.
   */
  private pageCount = 0;

  private showRow(name: string, isShown: boolean): void {
    this.find(`[data-row="${name}"]`)!.hidden = !isShown;
  }

  override show(): this {
    super.show();
    // Gives the papers their texts the first time, and on later openings follows a unit that has
    // changed meanwhile.
    this.cmbPaperSize.updatePaperSizeMetricUnit();
    this.fireEvent('print:opened');
    return this;
  }

  private onChoice(): void {
    // The row for typed pages follows the range box, whichever box the choice came from.
    this.showRow('print-some', this.cmbRange.getValue() === 'some');
    this.fireEvent('print:changed');
  }

  private onPrint(): void {
    // Takes over what stands in the input at this moment, since choices reads that same raw text.
    this.inputPages.setValue(this.inputPages._input.value);
    // The validation gives true or a message, and a message is truthy too, hence the comparison
    // with true itself. The typed pages matter only for "some"; a wrong text left there doesn't
    // stop the other ranges.
    if (this.cmbRange.getValue() === 'some' && this.inputPages.checkValidate() !== true) {
      this.inputPages.focus();
      return;
    }
    // The view doesn't print by itself: whoever listens to the event does.
    this.fireEvent('print');
  }

  /** What the person has chosen. */
  choices(currentPage: number): kwe_CAdjustPrint {
    const print = new kwe_CAdjustPrint();
    print.kwe_setPrintType(Number(this.cmbWhat.getValue()));
    // For "all" neither line below applies, and the pages stay as the new object has them.
    const range = this.cmbRange.getValue() as Range;
    if (range === 'current') print.pages = [currentPage];
    if (range === 'some') print.pages = pagesOfText(this.inputPages._input.value, this.pageCount);
    const paper = this.cmbPaperSize.getValue();
    // An entry that is no paper in pageSizes, such as "As in the document", gives null, so no size
    // is forced.
    print.paper = pageSizes.find(({ caption }) => caption === paper)?.size ?? null;
    // Three answers are possible: null for each page's own orientation, false for portrait, true
    // for landscape. The operator "??" keeps false, which "||" would turn into null.
    print.isLandscape = (this.cmbOrient.getValue() as boolean | null | undefined) ?? null;
    return print;
  }

  // The preview

  setPageCount(count: number): void {
    // The range check and choices both use this number, so it has to be current before a typed
    // range is judged.
    this.pageCount = count;
    this.find('.print-count')!.textContent = count > 0 ? t.txtOf.replace('{0}', String(count)) : t.txtNothing;
    // Without pages the button is off, the canvas is hidden and the count gives way to a message;
    // a later count above zero undoes all three.
    this.btnPrint.setDisabled(count === 0);
    this.canvas.hidden = count === 0;
  }

  /** Draws a page as large as there is room for it. */
  showPage(page: PrintedPage, index: number, print: kwe_CAdjustPrint): void {
    const { canvas } = this;
    // The sides of the sheet after the chosen paper and orientation are taken into account, so the
    // preview changes with them.
    const [Width, Height] = paperOf(page, print);
    const { clientWidth, clientHeight } = canvas.parentElement!;
    // The smaller ratio lets the whole page fit. A sheet of 200 by 300 in a room of 412 by 312
    // gives 400 / 200 = 2 and 300 / 300 = 1, so the scale is 1 and the canvas 200 by 300.
    const scale = Math.min((clientWidth - shadow) / Width, (clientHeight - shadow) / Height);
    const [width, height] = [Width * scale, Height * scale].map(Math.floor) as [number, number];
    Object.assign(canvas.style, { width: `${width}px`, height: `${height}px` });
    // The bitmap has the screen's real pixels while the style keeps the size in CSS pixels: at a
    // ratio of 2, a canvas of 200 by 300 holds 400 by 600. Setting the size also wipes the page
    // drawn before.
    canvas.width = width * devicePixelRatio;
    canvas.height = height * devicePixelRatio;
    // The index counts from zero, but people count pages from one.
    canvas.ariaLabel = t.txtPreview.replace('{0}', String(index + 1));
    if (canvas.width > 0 && canvas.height > 0)
      paintPage(canvas, { Width, Height }, (graphics) => drawOnPaper(graphics, page, print));
  }

  // Printers: a page alone knows none, and the fields stay away

  updateCmbPrinter(
    currentPrinter: string,
    printers: readonly PrinterRecord[] = [],
    isWaitingForPrinters = false,
  ): void {
    const { cmbPrinter } = this;
    cmbPrinter.options.isWatingForPrinters = isWaitingForPrinters;
    cmbPrinter.setData(
      printers.map(({ name, paper_supported, duplex_supported, color_supported }) => ({
        value: name,
        displayValue: name,
        paperSupported: paper_supported,
        isDuplexSupported: duplex_supported,
        colorSupported: Boolean(color_supported),
      })),
    );
    // A printer already chosen goes before the host's current one, so a later report doesn't undo
    // the person's choice.
    const before = cmbPrinter.getValue();
    const selection = before || printers.find(({ name }) => name === currentPrinter)?.name;
    if (selection) cmbPrinter.setValue(selection);
    // A newly set printer is announced like a choice by hand, so that the listeners fill the sides
    // box and report the change. The record goes out as a plain object because the listener reads
    // isDuplexSupported from it directly.
    if (selection && selection !== before) {
      const record = cmbPrinter.getSelectedRecord();
      if (record) cmbPrinter.trigger('selected', this, record.toJSON());
    }
    // Writes only the visible text; no printer is selected by it.
    if (!selection && isWaitingForPrinters) cmbPrinter.setRawValue(t.txtSearching);
    // While printers are being looked for, their row already shows the waiting text, but the sides
    // wait until there is a printer.
    this.showRow('print-printer', printers.length > 0 || isWaitingForPrinters);
    this.showRow('print-sides', printers.length > 0);
  }

  setCmbSidesOptions(isDuplexSupported: boolean): void {
    // Read before the list is replaced, so it can be set again. With "both-short" chosen, another
    // two-sided printer keeps it; a one-sided printer changes it to "one", and that then stays for
    // the next printer.
    const value = this.cmbSides.getValue() ?? 'one';
    const both = [
      { value: 'both-long', displayValue: t.txtBothSides, descValue: t.txtBothSidesLongDesc },
      { value: 'both-short', displayValue: t.txtBothSides, descValue: t.txtBothSidesShortDesc },
    ];
    const one = { value: 'one', displayValue: t.txtOneSide, descValue: t.txtOneSideDesc };
    this.cmbSides.setData([one, ...(isDuplexSupported ? both : [])]);
    this.cmbSides.setValue(isDuplexSupported ? value : 'one');
  }
}
