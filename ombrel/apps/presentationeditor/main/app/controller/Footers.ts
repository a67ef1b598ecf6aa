/*
 * Adds the Footer button of presentations and runs the dialog behind it. The dialog starts from
 * the footers and date forms that the API reports; what it hands back is set on the slides, and a
 * message then names the slides that show less or had other words.
 */
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { info } from '../../../../common/main/lib/component/messageBoxes.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('PE.Controllers.Footers', {
  capFooter: 'Footer',
  tipFooter: 'Show the number, the date or a text on slides',
  textNoPlace: 'The layouts of these slides have no place for all of it, so they show less: {0}',
  textOthersGone: 'These slides had other words in their footers: {0}. Undo brings them back.',
  textOthersKept: 'These slides keep other words in their footers: {0}. To replace them, apply the footer once more.',
});

/** Slides show their numbers, a date and a text of their own. */
export class Footers extends Controller {
  api: kwe_slides_api | null = null;

  override onLaunch(): void {
    const { toolbar } = this.getApplication().getController('Toolbar')!;
    const look = { cls: 'btn-toolbar x-huge icon-top', caption: t.capFooter };
    toolbar.addButton('slidefooters', 'btn-editheader', t.tipFooter, look).on('click', () => void this.ask());
  }

  setApi(api: kwe_slides_api): this {
    this.api = api;
    return this;
  }

  private async ask(): Promise<void> {
    const part = await loadDialog(() => import('../view/HeaderFooterDialog.ts'));
    const { api } = this;
    // Checked after the dialog has loaded, as the API or its view mode may have changed during the
    // wait.
    if (!part || !api || api.isViewMode) return;
    new part.HeaderFooterDialog(api.kwe_getSlideFooters(), api.kwe_getDateForms(), (footers, isForAll) => {
      // Has to come before the footers are set, since other words that were replaced could no
      // longer be found.
      const others = api.kwe_findOtherFooters(footers, isForAll);
      const lacking = api.kwe_setSlideFooters(footers, isForAll);
      // Where the text was left untouched in the dialog, the other slides keep theirs, so the
      // message differs.
      const ofOthers = footers.untouched?.includes('footer') ? t.textOthersKept : t.textOthersGone;
      // An empty list of slides yields no message: if slides 2 and 5 lack a place and none had
      // other words, only the first text is shown, ending in "2, 5".
      const told = [[t.textNoPlace, lacking] as const, [ofOthers, others] as const].flatMap(([text, slides]) =>
        slides.length ? text.replace('{0}', slides.join(', ')) : [],
      );
      if (told.length) info({ msg: told.join('\n') });
    }).show();
  }
}
