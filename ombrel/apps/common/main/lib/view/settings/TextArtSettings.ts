/*
 * Gives the letters in selected shapes a template, a transform, a fill or a line. Two galleries of
 * pictures and two sections feed #send(), which wraps the one changed field in new text art
 * properties within the shape's look. The transforms are filled once when the controls are made,
 * whereas the templates are checked against the theme's colours each time properties are shown.
 * showProps() needs the controls that createDelayedControls() makes.
 */
import type { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import { kwe_TextArtProperties } from '#pravik/common/format/interface/shapeProperties.ts';
import { ComboDataView } from '../../component/lists/ComboDataView.ts';
import type { ItemRecord } from '../../component/stores.ts';
import { html, type Markup } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import { DrawingPanel } from './DrawingPanel.ts';
import { FillSection, fillRows } from './FillSection.ts';
import { LineSection, lineRows } from './LineSection.ts';
import { numbered, paneTexts } from './texts.ts';

const t = texts('Common.Views.TextArtSettings', {
  textTemplate: 'Template',
  textTransform: 'Transform',
});

const pictureSize = 50;

/** The settings of the letters in selected shapes. */
export class TextArtSettings extends DrawingPanel {
  cmbTextArt!: ComboDataView;
  cmbTransform!: ComboDataView;
  #fill!: FillSection;
  #line!: LineSection;
  /** The colours of the templates: others need new pictures. */
  #drawnColors = '';

  constructor() {
    super('TextArtSettings', paneTexts.textTextArt);
  }

  protected form(): Markup {
    return html`
      <div class="setting wide"><span>${t.textTemplate}</span><span class="art-template"></span></div>
      <div class="setting wide"><span>${t.textTransform}</span><span class="art-transform"></span></div>
      ${fillRows()}${lineRows()}`;
  }

  protected createDelayedControls(): void {
    const gallery = (
      name: string,
      ariaLabel: string,
      read: (record: ItemRecord) => Partial<kwe_TextArtProperties>,
      showLast = true,
    ): ComboDataView => {
      const look = { itemWidth: pictureSize, itemHeight: pictureSize, menuMaxHeight: 300, showLast };
      const combo = new ComboDataView({ el: this.place(name), ...look, ariaLabel, cls: 'combo-textart' });
      combo.on('click', (_combo: ComboDataView, record: ItemRecord) => {
        this.#send(read(record));
        this.complete();
      });
      return this.lock(combo);
    };
    // Letters don't tell which template they once had.
    const readStyle = (record: ItemRecord) => ({ Style: Number(record.get('data')) });
    // The style that is sent is the template's index among the previews, which fillTextArt()
    // stores as `data`.
    this.cmbTextArt = gallery('art-template', t.textTemplate, readStyle, false);
    this.cmbTransform = gallery('art-transform', t.textTransform, (record) => ({ Form: String(record.get('type')) }));
    // Without an api this passes undefined, and the gallery is left as it is.
    this.fillTransform(this.api?.kwe_getPropertyEditorTextArts());
    this.#fill = new FillSection(this, { apply: (Fill) => this.#send({ Fill }), hasNoPictures: true });
    this.#line = new LineSection(this, (Line) => this.#send({ Line }));
  }

  #send(look: Partial<kwe_TextArtProperties>): void {
    this.applyLook({ textArtProperties: Object.assign(new kwe_TextArtProperties(), look) });
  }

  /** The templates show the colours of the theme. */
  fillTextArt(): void {
    const { api } = this;
    // As text, two lists of colours can be compared by value: a single red gives [[255,0,0]]. The
    // pictures are asked for again just when this text has changed.
    const colors = JSON.stringify(api?.kwe_getThemeColors().map(({ r, g, b }) => [r, g, b]));
    if (!api || colors === this.#drawnColors) return;
    this.#drawnColors = colors;
    // The index becomes `data`: the third picture gets 2, and a click on it sends Style 2.
    const records = api.kwe_getTextArtPreviews().map((imageUrl, data) => ({ imageUrl, data }));
    this.#refill(this.cmbTextArt, numbered(records, t.textTemplate));
  }

  fillTransform(transforms: readonly { Image: string; Type: string }[] | undefined): void {
    if (!transforms) return;
    this.#refill(
      this.cmbTransform,
      numbered(
        transforms.map(({ Image, Type }) => ({ imageUrl: Image, type: Type, selected: false })),
        t.textTransform,
      ),
    );
  }

  #refill(combo: ComboDataView, records: readonly object[]): void {
    const { store } = combo.menuPicker;
    // The records are replaced first, because the visible row is then filled from the first of the
    // new ones.
    store.reset(records);
    combo.fillComboView(store.at(0), false, true);
  }

  protected showProps(settings: kwe_CImgProperty): void {
    // Missing fill and line become null for their sections. Form has no default and may stay
    // undefined.
    const { Fill = null, Line = null, Form } = settings.ShapeProperties?.textArtProperties ?? {};
    this.fillTextArt();
    const { menuPicker } = this.cmbTransform;
    const transform = menuPicker.store.findWhere({ type: Form });
    menuPicker.selectRecord(transform, true);
    // Where no transform of the gallery matches, the row is filled from the first one, and the
    // flag is false because that one is not the current form.
    this.cmbTransform.fillComboView(transform ?? menuPicker.store.at(0), Boolean(transform));
    this.#fill.show(Fill);
    this.#line.show(Line);
  }
}
