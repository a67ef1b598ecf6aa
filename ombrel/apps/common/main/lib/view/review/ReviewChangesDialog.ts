/*
 * Shows four buttons in a window that isn't modal: two to step between changes and two to settle
 * the current one. They fire the same event names as the review tab, with arguments in the same
 * order, so one set of listeners can serve both. The buttons come into being with the first
 * render.
 */
import { Button } from '../../component/Button.ts';
import { Window } from '../../component/Window.ts';
import { html } from '../../core/markup.ts';
import { Common } from '../../core/namespaces.ts';
import { texts } from '../../util/Locale.ts';

declare module '../../core/namespaces.ts' {
  interface CommonViews {
    ReviewChangesDialog: typeof ReviewChangesDialog;
  }
}

const t = texts('Common.Views.ReviewChangesDialog', {
  textTitle: 'Changes',
  txtPrev: 'Previous change',
  txtNext: 'Next change',
  txtAccept: 'Accept',
  txtReject: 'Reject',
});

/** Goes from change to change, and settles them, in a small window that stays open beside the text. */
export class ReviewChangesDialog extends Window {
  /**
   * Unset until render has run; the exclamation mark only quiets the type check.
   */
  btnAccept!: Button;
  btnReject!: Button;

  constructor() {
    super({
      title: t.textTitle,
      width: 300,
      modal: false,
      cls: 'review-dialog',
      alias: 'Common.Views.ReviewChangesDialog',
      tpl: html`<div class="review-steps"><span></span><span></span><span></span><span></span></div>`,
    });
  }

  override render(): this {
    // A second call would otherwise make the buttons and their listeners again.
    if (this.$window) return this;
    super.render();
    const places = [...this.getChild('.review-steps')!.children] as HTMLElement[];
    // The index picks one of the four spans in the template, so their number has to match the
    // calls below.
    const make = (index: number, iconCls: string, hint: string, event: string, args: unknown[]): Button => {
      const button = new Button({
        parentEl: places[index]!,
        cls: 'btn-toolbar',
        iconCls,
        hint,
        lock: ['previewReviewMode', 'viewFormMode', 'docLockView', 'docLockForms', 'docLockReview', 'docLockComments'],
      });
      button.on('click', () => this.fireEvent(event, args));
      return button;
    };
    make(0, 'btn-prev-change', t.txtPrev, 'reviewchange:preview', ['prev']);
    make(1, 'btn-next-change', t.txtNext, 'reviewchange:preview', ['next']);
    // There is no menu here, so null takes its place and a bare object with a value stands in for
    // the item.
    this.btnAccept = make(2, 'btn-accept', t.txtAccept, 'reviewchange:accept', [null, { value: 'current' }]);
    this.btnReject = make(3, 'btn-reject', t.txtReject, 'reviewchange:reject', [null, { value: 'current' }]);
    return this;
  }
}

Common.Views.ReviewChangesDialog = ReviewChangesDialog;
