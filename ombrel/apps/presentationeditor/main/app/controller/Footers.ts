import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { info } from '../../../../common/main/lib/component/messageBoxes.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('PE.Controllers.Footers', {
  capFooter: 'Footer',
  tipFooter: 'Show the number, the date or a text on slides',
  textNoPlace: 'The layouts of these slides have no place for all of it, so they show less: {0}',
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
    if (!part || !api || api.isViewMode) return;
    new part.HeaderFooterDialog(api.kwe_getSlideFooters(), api.kwe_getDateForms(), (footers, isForAll) => {
      const lacking = api.kwe_setSlideFooters(footers, isForAll);
      if (lacking.length) info({ msg: t.textNoPlace.replace('{0}', lacking.join(', ')) });
    }).show();
  }
}
