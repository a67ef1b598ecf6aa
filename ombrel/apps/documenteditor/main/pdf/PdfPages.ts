/*
 * Adds the PDF commands to the toolbar and turns what the engine reports into locked buttons and
 * short notices. onLaunch makes the buttons, and setApi brings the engine and listens to its
 * events; until then a click runs no command. The event handlers use the toolbar and the mark
 * button, so onLaunch has to come before they fire. Clicks pass through run, which holds back
 * commands in view mode, and commands that open a message complete the toolbar again once it is
 * answered.
 */
import { chooseFiles } from '#pravik/common/base/chooseFiles.ts';
import type { kwe_pdf_api } from '#pravik/pdf/api/kwe_pdf_api.ts';
import type { FieldRefusal } from '#pravik/pdf/model/pdfFields.ts';
import type { Button } from '../../../common/main/lib/component/Button.ts';
import { confirm, error, info } from '../../../common/main/lib/component/messageBoxes.ts';
import { quietNotice } from '../../../common/main/lib/component/quietNotice.ts';
import { Controller } from '../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../common/main/lib/core/NotificationCenter.ts';
import { strings } from '../../../common/main/lib/util/strings.ts';
import { drawingActions } from '../../../common/main/lib/view/drawing/drawingMenu.ts';
import { FormDialog } from '../../../common/main/lib/view/FormDialog.ts';
import { HoverTip } from '../app/view/HoverTip.ts';
import type { Toolbar } from '../app/view/Toolbar.ts';
import { showFieldDialog } from './fieldDialog.ts';
import { pdfTexts as t } from './texts.ts';

/**
 * Merges this controller into the application's typed list of controllers, under the name by which
 * it is looked up.
 */
declare module '../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    PdfPages: PdfPages;
  }
}

const large = 'btn-toolbar x-huge icon-top';

/**
 * Takes the first file alone, and calls nothing if none was chosen.
 */
const chooseFile = (take: (file: File) => void): void => chooseFiles('.pdf', ([file]) => file && take(file));

/**
 * A refusal is either 'format' or a pair of bounds, one of which may be null. Bounds of 1 and 10
 * give the text for a range, 1 and null the one for a least value, null and 10 the one for a
 * greatest. The tests are against null because 0 is a bound too.
 */
function refusalText(refusal: FieldRefusal, value: string): string {
  if (refusal === 'format') return strings.format(t.txtFieldFormat, value);
  const { least, greatest } = refusal;
  if (least !== null && greatest !== null) return strings.format(t.txtFieldBetween, least, greatest);
  return least !== null ? strings.format(t.txtFieldLeast, least) : strings.format(t.txtFieldGreatest, greatest ?? '');
}

drawingActions.add({
  caption: () => t.capField,
  icon: 'btn-form-field',
  // The action sits in a list for drawings in general, so the api may have no pdf. In that case it
  // is not offered, which is why run can count on pdf being there.
  isOffered: (api) => !!(api as unknown as kwe_pdf_api).pdf?.getChosenField(),
  run: (api) => showFieldDialog((api as unknown as kwe_pdf_api).pdf!),
});

/** The pages of a PDF file come, go and change places, and what nobody shall read is blacked out. */
export class PdfPages extends Controller {
  private api: kwe_pdf_api | null = null;
  private toolbar!: Toolbar;
  private btnMark!: Button;

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    const add = (
      name: string,
      icon: string,
      caption: string,
      hint: string,
      run: (api: kwe_pdf_api) => void,
      enableToggle = false,
    ): Button => {
      // The button's own name is one of its locks, so showPossible can lock it alone, while the
      // first two locks hold for all the buttons made here.
      const lock = ['viewMode', 'docLockView', name];
      const button = this.toolbar.addButton(name, icon, hint, { cls: large, caption, enableToggle, lock });
      button.on('click', () => this.run(run));
      return button;
    };
    add('emptypage', 'btn-blankpage', t.capEmptyPage, t.tipEmptyPage, ({ pdf }) => pdf?.addSlide());
    add('otherfile', 'btn-upload', t.capOtherFile, t.tipOtherFile, () => this.insertFile());
    add('deletepage', 'btn-delete', t.capDeletePage, t.tipDeletePage, ({ pdf }) => pdf?.deleteSlide(pdf.CurPage));
    // Pages count from 0. showPossible locks this button on page 0, where the target would be -1,
    // and the next one on the last page.
    add('pageup', 'btn-arrow-up', t.capMoveUp, t.tipMoveUp, ({ pdf }) => pdf?.moveSlide(pdf.CurPage, pdf.CurPage - 1));
    add('pagedown', 'btn-arrow-down', t.capMoveDown, t.tipMoveDown, ({ pdf }) =>
      pdf?.moveSlide(pdf.CurPage, pdf.CurPage + 1),
    );
    this.btnMark = add(
      'markarea',
      'btn-eye-off',
      t.capMark,
      t.tipMark,
      (api) => api.kwe_setMarking(this.btnMark.pressed),
      true,
    );
    add('remark', 'btn-add-comment', t.capRemark, t.tipRemark, (api) => this.remark(api));
    add('formfield', 'btn-form-field', t.capField, t.tipField, ({ pdf }) => pdf && showFieldDialog(pdf));
    add('applymarks', 'btn-accept', t.capApply, t.tipApply, (api) => void this.apply(api));
  }

  setApi(api: kwe_pdf_api): this {
    this.api = api;
    // Marking can also change without a click on this button, as when apply switches it off, and
    // the button follows what the engine reports.
    api.kwe_registerCallback('kwe_onPdfMarking', (isOn: boolean) => this.btnMark.toggle(isOn, true));
    // Both events are needed: a page added after the current one leaves its number alone, yet
    // moving down becomes possible.
    api.kwe_registerCallback('kwe_onCurrentPage', () => this.showPossible(api));
    api.kwe_registerCallback('kwe_onCountPages', () => this.showPossible(api));
    const { boxSdk } = this.getApplication().getController('Viewport')!;
    new HoverTip(boxSdk).setApi(api);
    const say = (text: string) => quietNotice(text, boxSdk);
    api.kwe_registerCallback('kwe_onPdfFieldRefused', (refusal: FieldRefusal, value: string) =>
      say(refusalText(refusal, value)),
    );
    api.kwe_registerCallback('kwe_onPdfFieldsToCheck', (names: readonly string[]) =>
      say(strings.format(t.txtFieldsToCheck, names.join(', '))),
    );
    api.kwe_registerCallback('kwe_onPdfFieldCutOff', () => say(t.txtFieldCutOff));
    api.kwe_registerCallback('kwe_onPdfPrint', () => api.kwe_Print());
    api.kwe_registerCallback('kwe_onPdfButtonRefused', () => say(t.txtButton));
    api.kwe_registerCallback('kwe_onPdfMarksLeft', () => say(t.txtMarksLeft));
    api.kwe_registerCallback('kwe_onCopyReady', () => say(t.txtCopyReady));
    api.kwe_registerCallback('kwe_onPdfPicturesUnsearched', (count: number) =>
      say(strings.format(t.txtPictures, count)),
    );
    // The sentence about pictures comes only with a count above 0; otherwise trim takes off the
    // space that join leaves after the first sentence.
    api.kwe_registerCallback('kwe_onPdfTextMarked', (count: number, pictures: number) =>
      say(
        [strings.format(t.txtMarked, count), pictures ? strings.format(t.txtPictures, pictures) : ''].join(' ').trim(),
      ),
    );
    api.kwe_registerCallback('kwe_onChangeDocumentProtection', () => {
      const state = api.kwe_getDocumentProtection();
      // Closes the shared lock of these buttons while the document is for forms only or for
      // reading only, and opens it again when neither holds.
      this.toolbar.lockToolbar('docLockView', state.isFormsOnly || state.isReadOnly);
      NotificationCenter.trigger('protect:update', state);
    });
    return this;
  }

  /** The only page stays, and those at the ends go no further. */
  private showPossible({ pdf }: kwe_pdf_api): void {
    if (!pdf) return;
    // With a single page this is 0, so all three buttons are locked.
    const last = pdf.pdfPages.length - 1;
    this.toolbar.lockToolbar('deletepage', last === 0);
    this.toolbar.lockToolbar('pageup', pdf.CurPage === 0);
    this.toolbar.lockToolbar('pagedown', pdf.CurPage === last);
  }

  /**
   * Completes the toolbar even if the command was held back. It does not wait for the command
   * either: choosing a file, the dialogs and apply go on after this has returned.
   */
  private run(command: (api: kwe_pdf_api) => void): void {
    const { api } = this;
    if (api && !api.isViewMode) command(api);
    this.toolbar.complete();
  }

  private insertFile(): void {
    chooseFile(async (file) => {
      try {
        // The await keeps a failure of the engine inside the try, so a file that cannot be read
        // and one that cannot be inserted end in the same message. Without an engine or an open
        // PDF nothing is inserted.
        await this.api?.pdf?.insertFile(new Uint8Array(await file.arrayBuffer()));
      } catch {
        error({ msg: t.txtBadFile, callback: () => this.toolbar.complete() });
      }
    });
  }

  /** Asks what somebody thinks of the selected words, or of what another has said there. */
  private remark(api: kwe_pdf_api): void {
    if (!api.kwe_canRemark()) {
      info({ msg: t.txtNothingSelected, callback: () => this.toolbar.complete() });
      return;
    }
    const known = api.kwe_getRemark();
    // There are three cases: no remark yet, one's own, which is put into the field for editing,
    // and somebody else's, for which the field starts empty and asks for an answer.
    const other = known && !known.isOwn ? known : null;
    // An unchanged form over an existing remark sends nothing to the engine. A ticked isGone hides
    // the text field and sends null in place of the text; that box shows only where there is a
    // remark.
    new FormDialog<{ text: string; isGone: boolean }>(
      t.capRemark,
      {
        text: {
          label: other ? t.txtAnswer : t.txtRemark,
          value: (!other && known?.text) || '',
          rows: 4,
          isShown: ({ isGone }) => !isGone,
        },
        isGone: { label: t.txtNoRemark, value: false, isShown: () => known !== null },
      },
      ({ text, isGone }, isChanged) => (isChanged || known === null) && api.kwe_setRemark(isGone ? null : text.trim()),
      other?.said,
    ).show();
  }

  private async apply(api: kwe_pdf_api): Promise<void> {
    if (!api.pdf?.redactMarks.length) {
      info({ msg: t.txtNothingMarked, callback: () => this.toolbar.complete() });
      return;
    }
    const isSigned = api.kwe_getSignatures().some((signature) => signature.kwe_getValid() <= 0);
    // This comes before the question because the message has to name the pages. Nothing is blacked
    // out until the answer is yes.
    const pictures = await api.pdf.pagesToPictures();
    const more = pictures.length > 0 ? strings.format(t.txtApplyPictures, pictures.join(', ')) : '';
    // Parts that do not apply are empty and drop out before the join, so no double spaces arise:
    // with neither signature nor pictures, just txtApply and txtApplyAsk remain.
    confirm({
      msg: [isSigned ? t.txtApplySigned : '', t.txtApply, more, t.txtApplyAsk].filter((text) => text).join(' '),
      callback: (result) => {
        if (result === 'yes') {
          api.kwe_setMarking(false);
          // The pdf is read from the api again, since time has passed while the question stood
          // open.
          api.pdf?.applyRedacts();
        }
        // Runs after a refusal too, as the call in run came before the question was answered.
        this.toolbar.complete();
      },
    });
  }
}
