import type { Section } from '#pravik/common/smartart/presets/layouts.ts';
import { DataViewControl } from '../../component/DataView.ts';
import { SeenPictures } from '../../component/seenPictures.ts';
import { DataViewGroupStore, DataViewStore, type ItemRecord } from '../../component/stores.ts';
import { Window } from '../../component/Window.ts';
import type { FrameApi } from '../../core/engine.ts';
import { html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { texts } from '../../util/Locale.ts';
import { layoutNames } from './layoutNames.ts';
import { diagramTexts } from './texts.ts';

const sections: Readonly<Record<Section, string>> = texts('Common.Views.DiagramSections', {
  list: 'Lists',
  process: 'Processes',
  cycle: 'Cycles',
  hierarchy: 'Hierarchies',
  relationship: 'Relationships',
  matrix: 'Matrices',
  pyramid: 'Pyramids',
  picture: 'Pictures',
});

/** Lets people choose a layout by its picture. */
export class DiagramGallery extends Window {
  constructor(api: FrameApi, onChosen: (layout: string) => void) {
    super({
      title: diagramTexts.textDiagram,
      width: 560,
      buttons: ['cancel'],
      tpl: html`<div class="diagram-picker"></div>`,
    });
    this.render();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
    void this.#fill(api, onChosen);
  }

  async #fill(api: FrameApi, onChosen: (layout: string) => void): Promise<void> {
    const found = await api.kwe_getSmartArtLayouts();
    const el = this.getChild('.diagram-picker')!;
    const store = new DataViewStore(
      found.flatMap(({ section, layouts }) =>
        layouts.map((value) => ({ group: section, value, tip: layoutNames[value] })),
      ),
    );
    const gallery = new DataViewControl({
      el,
      store,
      groups: new DataViewGroupStore(found.map(({ section: id }) => ({ id, caption: sections[id] }))),
      showLast: false,
      itemTemplate: ({ value, imageUrl, tip }) =>
        imageUrl ? html`<img src="${imageUrl}" alt="${tip}">` : html`<span data-unseen="${value}"></span>`,
    });
    gallery.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) => {
      this.close();
      onChosen(String(record.get('value')));
    });
    const pictures = new SeenPictures(
      el,
      (places) =>
        void api.kwe_drawSmartArts(
          places.map(({ dataset }) => dataset['unseen'] ?? ''),
          (value, picture) => store.findWhere({ value })?.set(picture),
        ),
    );
    pictures.follow();
  }
}
