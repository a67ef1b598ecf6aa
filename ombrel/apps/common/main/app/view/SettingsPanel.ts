import { BaseView } from '../../lib/component/BaseView.ts';
import { type SettingGroup, settingGroups } from '../../lib/controller/frameParts.ts';
import type { FrameApi } from '../../lib/core/engine.ts';
import { element, html } from '../../lib/core/markup.ts';
import { texts } from '../../lib/util/Locale.ts';

const t = texts('DE.Views.SettingsPanel', { textSettings: 'Settings' });

const byOrder = ({ order: one = 50 }: SettingGroup, { order: other = 50 }: SettingGroup): number => one - other;

/** What the person likes of the editor. Parts of the interface add their own groups. */
export class SettingsPanel extends BaseView {
  private api: FrameApi | null = null;
  private readonly groups: SettingGroup[] = [];

  constructor(private readonly onApplied: () => void) {
    super({ alias: 'FileSettings' });
    this.setElement(element(html`<section><h2>${t.textSettings}</h2><div class="file-settings"></div></section>`));
    settingGroups.follow((group) => this.groups.push(group));
  }

  setApi(api: FrameApi): void {
    this.api = api;
  }

  /** Other places change settings, too: each time all are shown as they are now. */
  override show(): this {
    const { api } = this;
    if (api)
      this.find('.file-settings')!.replaceChildren(
        ...this.groups.toSorted(byOrder).map((group) => {
          const place = element(
            html`<fieldset class="file-setting ${group.id}"><legend>${group.caption()}</legend></fieldset>`,
          );
          group.fill(place, api, this.onApplied);
          return place;
        }),
      );
    super.show();
    return this;
  }
}
