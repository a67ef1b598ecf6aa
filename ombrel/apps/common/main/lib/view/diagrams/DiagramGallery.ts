import type { PresetName, Section } from '#pravik/common/smartart/presets/layouts.ts';
import { DataViewControl } from '../../component/DataView.ts';
import { SeenPictures } from '../../component/seenPictures.ts';
import { DataViewGroupStore, DataViewStore, type ItemRecord } from '../../component/stores.ts';
import { Window } from '../../component/Window.ts';
import type { FrameApi } from '../../core/engine.ts';
import { html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { texts } from '../../util/Locale.ts';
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

const names: Readonly<Record<PresetName, string>> = texts('Common.Views.DiagramNames', {
  Basic_Block_List: 'Basic block list',
  Vertical_Box_List: 'Vertical box list',
  Vertical_Bullet_List: 'Vertical bullet list',
  Horizontal_Bullet_List: 'Horizontal bullet list',
  Vertical_Block_List: 'Vertical block list',
  Vertical_Chevron_List: 'Vertical chevron list',
  Vertical_Arrow_List: 'Vertical arrow list',
  Stacked_List: 'Stacked list',
  Trapezoid_List: 'Trapezoid list',
  Table_List: 'Table list',
  Basic_Process: 'Basic process',
  Vertical_Process: 'Vertical process',
  Basic_Chevron_Process: 'Basic chevron process',
  Closed_Chevron_Process: 'Closed chevron process',
  Process_Arrows: 'Process arrows',
  Continuous_Block_Process: 'Continuous block process',
  Basic_Bending_Process: 'Basic bending process',
  Repeating_Bending_Process: 'Repeating bending process',
  Circle_Process: 'Circle process',
  Equation: 'Equation',
  Vertical_Equation: 'Vertical equation',
  Step_Down_Process: 'Step down process',
  Step_Up_Process: 'Step up process',
  Basic_Cycle: 'Basic cycle',
  Block_Cycle: 'Block cycle',
  Text_Cycle: 'Text cycle',
  Nondirectional_Cycle: 'Nondirectional cycle',
  Radial_Cycle: 'Radial cycle',
  Organization_Chart: 'Organization chart',
  Hierarchy: 'Hierarchy',
  Horizontal_Hierarchy: 'Horizontal hierarchy',
  Horizontal_Organization_Chart: 'Horizontal organization chart',
  Basic_Venn: 'Basic venn',
  Linear_Venn: 'Linear venn',
  Basic_Radial: 'Basic radial',
  Diverging_Radial_: 'Diverging radial',
  Basic_Target: 'Basic target',
  Basic_Matrix: 'Basic matrix',
  Titled_Matrix: 'Titled matrix',
  Basic_Pyramid: 'Basic pyramid',
  Inverted_Pyramid: 'Inverted pyramid',
  Pyramid_List: 'Pyramid list',
  Picture_Caption_List: 'Picture caption list',
  Picture_Accent_List: 'Picture accent list',
  Horizontal_Picture_List: 'Horizontal picture list',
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
      found.flatMap(({ section, layouts }) => layouts.map((value) => ({ group: section, value, tip: names[value] }))),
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
