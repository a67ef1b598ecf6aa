/*
 * Shows diagram layouts in groups and reports the chosen one. Its pictures come from the engine
 * section by section: a placeholder that comes into sight asks for its section, the engine answers
 * with previews through one callback and reports the end through another. The previews are put
 * into the store, where the item template finds them. Two sets and a flag keep the engine at one
 * section at a time and prevent asking twice.
 */
import {
  c_oKweSmartArtSections,
  c_oKweSmartArtTypesToNameBinRelationShip,
  SmartArtSection,
} from '#pravik/common/base/codes/smartArtTypes.ts';
import type { CSmartArtPreviewInfo } from '#pravik/common/smartart/gallery/SmartArtPreviewDrawer.ts';
import { DataViewControl } from '../../component/lists/DataView.ts';
import { SeenPictures } from '../../component/seenPictures.ts';
import { DataViewGroupStore, DataViewStore, type ItemRecord } from '../../component/stores.ts';
import type { FrameApi } from '../../core/engine.ts';
import { html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { texts } from '../../util/Locale.ts';
import { PlacedWindow } from '../PlacedWindow.ts';
import { layoutNames } from './layoutNames.ts';
import { diagramTexts } from './texts.ts';

const captions = texts('Common.Views.DiagramSections', {
  list: 'Lists',
  process: 'Processes',
  cycle: 'Cycles',
  hierarchy: 'Hierarchies',
  relationship: 'Relationships',
  matrix: 'Matrices',
  pyramid: 'Pyramids',
  picture: 'Pictures',
});

/**
 * Object.entries gives the section keys as strings, while the engine is asked by number.
 */
const smartArtData = Object.entries(c_oKweSmartArtSections).map(([sectionId, types]) => ({
  sectionId: Number(sectionId),
  items: types.map((type) => ({ type, tip: layoutNames[c_oKweSmartArtTypesToNameBinRelationShip[type]!] })),
}));

/** Lets people choose a diagram by its picture. The engine draws those of a section once that comes into sight. */
export class DiagramGallery extends PlacedWindow {
  readonly #store = new DataViewStore(
    smartArtData.flatMap(({ sectionId, items }) =>
      items.map(({ type, tip }) => ({ group: String(sectionId), value: type, tip })),
    ),
  );
  readonly #api: FrameApi;
  /** Sections are drawn one after the other. */
  readonly #delayed = new Set<number>();
  /**
   * Sections whose drawing has begun or is done. They are never taken out, so each is asked for at
   * most once in the life of this window.
   */
  readonly #asked = new Set<number>();
  #isGenerating = false;

  constructor(api: FrameApi, onChosen: (type: number) => Promise<unknown>) {
    super({
      title: diagramTexts.textDiagram,
      width: 560,
      buttons: ['cancel'],
      tpl: html`<div class="diagram-picker"></div>`,
    });
    this.#api = api;
    this.render();
    // The handlers are arrow functions kept in fields: they hold on to this window, and closing
    // can unregister the very same functions. They are registered before #fill, from where the
    // first previews may be asked for.
    api.kwe_registerCallback('kwe_onAddSmartArtPreview', this.onApiAddSmartArtPreview);
    api.kwe_registerCallback('kwe_onEndSmartArtPreview', this.onApiEndSmartArtPreview);
    this.on('close', () => {
      api.kwe_unregisterCallback('kwe_onAddSmartArtPreview', this.onApiAddSmartArtPreview);
      api.kwe_unregisterCallback('kwe_onEndSmartArtPreview', this.onApiEndSmartArtPreview);
      NotificationCenter.trigger('edit:complete', this);
    });
    this.#fill(onChosen);
  }

  #fill(onChosen: (type: number) => Promise<unknown>): void {
    const el = this.getChild('.diagram-picker')!;
    const gallery = new DataViewControl({
      ariaLabel: diagramTexts.textDiagram,
      el,
      store: this.#store,
      groups: new DataViewGroupStore(
        Object.entries(SmartArtSection).map(([name, id]) => ({
          id: String(id),
          caption: captions[name as keyof typeof SmartArtSection],
        })),
      ),
      showLast: false,
      // Until a picture is there, the placeholder carries its section in data-unseen, which the
      // callback of SeenPictures reads back as a number.
      itemTemplate: ({ group, imageUrl, tip }) =>
        imageUrl ? html`<img src="${imageUrl}" alt="${tip}">` : html`<span data-unseen="${group}"></span>`,
    });
    let isChosen = false;
    gallery.on('item:click', async (_view: unknown, _item: unknown, record: ItemRecord) => {
      // The flag is set before the wait, so a second click during it can't insert a second
      // diagram.
      if (isChosen || !this.keepsPlace()) return;
      isChosen = true;
      // What is typed once the gallery has gone belongs to the diagram.
      await onChosen(Number(record.get('value')));
      // The window may have been closed during the wait.
      if (this.isVisible()) this.close();
    });
    const pictures = new SeenPictures(el, (places) => {
      for (const { dataset } of places) this.#generateSmartArt(Number(dataset['unseen']));
    });
    pictures.follow();
  }

  /**
   * If sections 1, 2 and 3 come into sight together, 1 starts and the others wait in #delayed.
   * Further placeholders of a waiting section change nothing, because a set holds it once.
   */
  #generateSmartArt(section: number): void {
    if (this.#asked.has(section)) return;
    if (this.#isGenerating) {
      this.#delayed.add(section);
      return;
    }
    this.#asked.add(section);
    this.#isGenerating = true;
    this.#api.kwe_generateSmartArtPreviews(section);
  }

  /**
   * A preview whose id matches no record is passed over.
   */
  readonly onApiAddSmartArtPreview = (previews: readonly CSmartArtPreviewInfo[]): void => {
    for (const preview of previews)
      this.#store
        .findWhere({ value: preview.kwe_getSmartArtId() })
        ?.set({ imageUrl: preview.kwe_getImage()?.kwe_getImage() });
  };

  readonly onApiEndSmartArtPreview = (): void => {
    // The flag must fall before the next call, or #generateSmartArt would only put the section
    // back among the delayed. A set keeps its order, so the section that has waited longest comes
    // first.
    this.#isGenerating = false;
    const [next] = this.#delayed;
    if (next === undefined) return;
    this.#delayed.delete(next);
    this.#generateSmartArt(next);
  };
}
