/*
 * Shows the fill of what is selected and turns each choice into a fill record for the apply of its
 * options. show takes a fill in, remembers its colours, pattern and picture arrangement, and opens
 * the rows of its kind. These remembered values are then what a newly chosen kind starts from, so
 * switching kinds does not begin with blanks. Changes to a part of a fill go out as records with
 * just that part, so that selected objects which differ elsewhere can keep their differences.
 */
import { c_oKweFill, patternNames } from '#pravik/common/base/codes/drawing.ts';
import {
  c_oKweFillBlipType,
  kwe_CFillBlip,
  kwe_CFillGrad,
  kwe_CFillHatch,
  kwe_CFillSolid,
  kwe_CShapeFill,
} from '#pravik/common/format/interface/fills.ts';
import { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { g_oUserTexturePresets } from '#pravik/common/format/presets/g_oUserTexturePresets.ts';
import { GetHatchBrush } from '#pravik/common/shapes/painter/CHatchBrush.ts';
import type { ButtonColored } from '../../component/ButtonColored.ts';
import { ComboBox } from '../../component/fields/ComboBox.ts';
import { ComboDataView } from '../../component/lists/ComboDataView.ts';
import { DataViewStore, type ItemRecord } from '../../component/stores.ts';
import { html, type Markup } from '../../core/markup.ts';
import { ThemeColor } from '../../util/ThemeColor.ts';
import { fillTexts as t } from './fillTexts.ts';
import { GradientEditor, gradientRows } from './GradientEditor.ts';
import { type PanelApi, type PanelBase, row, showColor } from './PanelBase.ts';
import { makePictureMenu } from './pictureMenu.ts';
import { SliderField } from './SliderField.ts';
import { numbered, panelTexts } from './texts.ts';

const { FILL_TYPE_NOFILL, FILL_TYPE_SOLID, FILL_TYPE_GRAD, FILL_TYPE_BLIP, FILL_TYPE_PATT } = c_oKweFill;

/** The kinds of fills, in the order of their list, with the rows that each has for itself. */
const kinds = [
  [FILL_TYPE_NOFILL, 'textNoFill', null],
  [FILL_TYPE_SOLID, 'textSolid', 'fill-solid'],
  [FILL_TYPE_GRAD, 'textGradient', 'fill-gradient'],
  [FILL_TYPE_BLIP, 'textPicture', 'fill-picture'],
  [FILL_TYPE_PATT, 'textPattern', 'fill-pattern'],
] as const;

/** The patterns, in the order of their gallery. */
const patterns = [0, 1, 3, 2, 4, 53, ...range(5, 20), ...range(22, 25), ...range(27, 46), ...range(49, 52)];

/**
 * Both ends are included: range(5, 20) gives the 16 numbers from 5 to 20.
 */
function range(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}

/**
 * The side of a drawn pattern and of a gallery item alike, in pixels, so that a pattern is seen
 * without being scaled.
 */
const swatch = 28;
/** The place of the theme's first accent in its palette. */
const firstAccent = 24;
/**
 * The alpha of a colour with nothing showing through. Fills count their opacity from 0 to this,
 * while the slider counts transparency from 0 to 100.
 */
const opaque = 255;

/** A pattern in black on white, as it is seen at this size. */
function drawPattern(type: number): string {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = swatch;
  const context = canvas.getContext('2d');
  const { Canvas: texture } = GetHatchBrush(
    patternNames[type]!,
    { R: 0, G: 0, B: 0, A: opaque },
    { R: opaque, G: opaque, B: opaque, A: opaque },
  );
  // Without a drawing context or a texture there is no image to give. The entry still gets its
  // place in the gallery, since its type is kept beside the image.
  if (!context || !texture) return '';
  context.fillStyle = context.createPattern(texture as HTMLCanvasElement, 'repeat')!;
  context.fillRect(0, 0, swatch, swatch);
  return canvas.toDataURL();
}

export interface FillSectionOptions {
  /** Gives what is selected another fill, or a part of one. */
  apply(fill: kwe_CShapeFill): void;
  /** Lets people pick a picture of their own as the fill, where the engine has a command for that. */
  pickPicture?(type: number): void;
  /** Letters are not filled with pictures. */
  hasNoPictures?: boolean;
  /** The patterns to choose from, where these are not all. */
  patterns?: readonly number[];
  /** What is behind it never shows through. */
  isOpaque?: boolean;
}

/**
 * The section finds its elements by the class names in this markup. Those of the groups must also
 * match the names in kinds, as ShowHideElem looks each of them up there.
 */
export const fillRows = (): Markup => html`<div class="setting-group fill-rows">
  <h3>${t.textFill}</h3>
  <div class="setting"><span class="fill-type"></span></div>
  <div class="setting-group fill-solid">${row(panelTexts.textColor, 'fill-color')}</div>
  ${gradientRows()}
  <div class="setting-group fill-picture">
    <div class="setting"><span class="fill-select"></span></div>
    ${row(t.textHowFilled, 'fill-arrangement field')}
    <div class="setting wide"><span>${t.textTexture}</span><span class="fill-textures"></span></div>
  </div>
  <div class="setting-group fill-pattern">
    <div class="setting wide"><span>${t.textPattern}</span><span class="fill-patterns"></span></div>
    ${row(t.textForeground, 'fill-foreground')}
    ${row(t.textBackground, 'fill-background')}
  </div>
  <div class="setting wide fill-opacity"><span>${panelTexts.textTransparency}</span><span class="fill-transparency"></span></div>
</div>`;

/** The rows for a fill: of a shape, of letters, or of a slide. */
export class FillSection {
  readonly gradient: GradientEditor;
  /**
   * How a picture fills the shape. It is kept even while another kind of fill is shown, and is
   * used for the next picture that is picked from a file or an address.
   */
  BlipFillType: number = c_oKweFillBlipType.STRETCH;
  /** The pattern to begin with. */
  PatternFillType: number;
  /** Null where the selected objects have different ones. */
  #shownPattern: number | null = null;
  /**
   * Empty until the pattern rows are first shown, and not drawn again after that.
   */
  patternViewData: { type: number; imageUrl: string }[] = [];
  readonly #type: ComboBox;
  readonly #arrangement: ComboBox;
  readonly #colors: Readonly<Record<'solid' | 'front' | 'back', ButtonColored>>;
  readonly #transparency: SliderField;
  cmbPattern: ComboDataView | null = null;
  #textures: ComboDataView | null = null;
  /**
   * Whether the fill last passed to show was a picture. It keeps a change of the arrangement from
   * turning another kind of fill into a picture.
   */
  #isPicture = false;
  /**
   * The three colours to begin with. Each is replaced when a colour is chosen, or when show meets
   * a fill that has one.
   */
  #solid = new kwe_CColor(68, 114, 196);
  #front = new kwe_CColor(0, 0, 0);
  #back = new kwe_CColor(255, 255, 255);

  constructor(
    private readonly panel: PanelBase<PanelApi, object>,
    private readonly options: FillSectionOptions,
  ) {
    const { apply, pickPicture, hasNoPictures } = options;
    // The list of patterns must not be empty, as its first entry is the one that a new pattern
    // fill gets.
    this.PatternFillType = (options.patterns ?? patterns)[0]!;
    this.#type = panel.lock(
      new ComboBox({
        el: panel.place('fill-type'),
        editable: false,
        ariaLabel: t.textFill,
        data: kinds
          .filter(([value]) => !hasNoPictures || value !== FILL_TYPE_BLIP)
          .map(([value, caption]) => ({ value, displayValue: t[caption] })),
      }),
    );
    this.#type.on('selected', (_combo: ComboBox, { value }: { value: number }) => this.#choose(value));
    this.gradient = new GradientEditor(panel, apply);
    const color = (place: string, caption: string, choose: (color: kwe_CColor) => void): ButtonColored =>
      panel.colorButton(place, caption, (chosen) => choose(ThemeColor.getRgbColor(chosen)));
    this.#colors = {
      solid: color('fill-color', panelTexts.textColor, (chosen) => {
        // The colour is stored before the fill is made, because #make reads it from the field.
        this.#solid = chosen;
        apply(this.#make(FILL_TYPE_SOLID));
      }),
      front: color('fill-foreground', t.textForeground, (chosen) => {
        this.#front = chosen;
        // Only this colour is sent. The pattern and the other colour are left out, so objects that
        // differ in them are not made alike.
        this.#changePattern({ fgClr: chosen });
      }),
      back: color('fill-background', t.textBackground, (chosen) => {
        this.#back = chosen;
        this.#changePattern({ bgClr: chosen });
      }),
    };
    this.#arrangement = panel.lock(
      new ComboBox({
        el: panel.place('fill-arrangement'),
        editable: false,
        ariaLabel: t.textHowFilled,
        data: [
          { value: c_oKweFillBlipType.STRETCH, displayValue: t.textStretch },
          { value: c_oKweFillBlipType.TILE, displayValue: t.textTile },
        ],
      }),
    );
    this.#arrangement.on('selected', (_combo: ComboBox, { value }: { value: number }) => {
      // The arrangement is remembered in any case, but sent only if a picture is shown. Otherwise
      // it waits for the next picture.
      this.BlipFillType = value;
      if (!this.#isPicture) return;
      const picture = this.#make(FILL_TYPE_BLIP);
      // The record then names no picture of its own and carries just the arrangement.
      (picture.fill as kwe_CFillBlip).url = null;
      this.#applyDone(picture);
    });
    const menu = makePictureMenu({
      kind: 'fill',
      // With pickPicture, the owner of the section does the rest and gets the arrangement as it is
      // now. Without it, the arrangement is read when the picture's name comes back, so a change
      // made in between still counts.
      fromFile: () => {
        if (pickPicture) pickPicture(this.BlipFillType);
        else panel.api?.pickPicture((name) => this.#fillWith(name, this.BlipFillType));
      },
      fromAddress: (address) => panel.api?.fetchPicture(address, (name) => this.#fillWith(name, this.BlipFillType)),
      complete: () => panel.complete(),
    });
    panel.button('fill-select', { cls: 'dlg-btn', caption: t.textSelectPicture, menu });
    this.#transparency = new SliderField(panel, 'fill-transparency', {
      ariaLabel: panelTexts.textTransparency,
      apply: (value) => {
        const fill = new kwe_CShapeFill();
        // Percent of transparency becomes opacity: 25 gives 255 × 0.75 = 191.25, rounded to 191.
        // Since whole steps are stored, show turns this back into about 25.1. The record has
        // neither kind nor look, so the slider works for whichever fill is there.
        fill.transparent = Math.round(opaque * (1 - value / 100));
        apply(fill);
      },
    });
    // Until show brings a fill, the rows of the separate kinds and the opacity stay hidden.
    this.ShowHideElem(null);
  }

  /** A picture of the document becomes the fill. */
  #fillWith(name: string, type: number): void {
    const fill = new kwe_CShapeFill();
    fill.fillBlipFill(name, type);
    this.options.apply(fill);
  }

  #applyDone(fill: kwe_CShapeFill): void {
    this.options.apply(fill);
    this.panel.complete();
  }

  /** A fill of the kind, with what was chosen for it last. */
  #make(kind: number): kwe_CShapeFill {
    // The gradient editor holds its own state, so #choose must call its begin before coming here.
    if (kind === FILL_TYPE_GRAD) return this.gradient.read();
    const result = new kwe_CShapeFill();
    result.type = kind;
    if (kind === FILL_TYPE_SOLID) result.fill = Object.assign(new kwe_CFillSolid(), { color: this.#solid });
    else if (kind === FILL_TYPE_PATT)
      result.fill = Object.assign(new kwe_CFillHatch(), {
        PatternType: this.PatternFillType,
        fgClr: this.#front,
        bgClr: this.#back,
      });
    else if (kind === FILL_TYPE_BLIP) result.fill = Object.assign(new kwe_CFillBlip(), { type: this.BlipFillType });
    // For no fill, the kind alone is the whole record.
    return result;
  }

  /** Several drawings keep what they have of the rest. */
  #changePattern(values: Partial<kwe_CFillHatch>): void {
    const fill = Object.assign(new kwe_CFillHatch(), values);
    this.options.apply(Object.assign(new kwe_CShapeFill(), { type: FILL_TYPE_PATT, fill }));
  }

  /**
   * The order matters. #shownPattern is set first, because ShowHideElem opens the gallery and
   * marks that pattern, which is also the one that #make sends. The gradient begins from the last
   * solid colour before #make reads it. For a picture only the rows open, and the drawing stays as
   * it is until there is something to fill it with.
   */
  #choose(kind: number): void {
    this.#shownPattern = this.PatternFillType;
    if (kind === FILL_TYPE_GRAD) this.gradient.begin(this.#solid, this.panel.api?.kwe_getThemeColors()[firstAccent]);
    this.#arrangement.setValue(this.BlipFillType);
    this.ShowHideElem(kind);
    // A picture must be chosen first.
    if (kind !== FILL_TYPE_BLIP) this.#applyDone(this.#make(kind));
  }

  /** Shows the rows of a kind of fill alone. */
  ShowHideElem(value: number | null): void {
    // Null matches no kind and so hides each group. No fill has no group of its own, which comes
    // to the same.
    for (const [kind, , group] of kinds) if (group) this.panel.place(group).hidden = kind !== value;
    // Transparency has no meaning without a fill, and no common kind means there is nothing
    // certain to set it on.
    const isOpaque = this.options.isOpaque || value === null || value === FILL_TYPE_NOFILL;
    this.panel.place('fill-opacity').hidden = isOpaque;
    if (value === FILL_TYPE_PATT) this.#showPatterns();
    if (value === FILL_TYPE_BLIP) this.#showTextures();
    // The rows just shown or hidden change the height of the panel, so this comes after them.
    this.panel.fireEvent('updatescroller', [this.panel]);
  }

  #gallery(
    place: string,
    ariaLabel: string,
    records: readonly object[],
    choose: (record: ItemRecord) => void,
    showLast = true,
  ): ComboDataView {
    const look = { itemWidth: swatch, itemHeight: swatch, menuMaxHeight: 300, enableKeyEvents: true, showLast };
    const store = new DataViewStore(numbered(records, ariaLabel));
    const gallery = new ComboDataView({ el: this.panel.place(place), ...look, ariaLabel, store });
    gallery.on('click', (_combo: ComboDataView, record: ItemRecord) => {
      choose(record);
      this.panel.complete();
    });
    return this.panel.lock(gallery);
  }

  /** The patterns are drawn when they are first seen. */
  #showPatterns(): void {
    if (!this.cmbPattern) {
      this.patternViewData = (this.options.patterns ?? patterns).map((type) => ({ type, imageUrl: drawPattern(type) }));
      this.cmbPattern = this.#gallery('fill-patterns', t.textPattern, this.patternViewData, (record) => {
        this.PatternFillType = Number(record.get('type'));
        this.#changePattern({ PatternType: this.PatternFillType });
      });
    }
    const { menuPicker } = this.cmbPattern;
    // A null pattern, or one that is not among those offered, finds no record. The combo then
    // shows the gallery from its first pattern, with none marked as current.
    const current = menuPicker.store.findWhere({ type: this.#shownPattern });
    menuPicker.selectRecord(current, true);
    this.cmbPattern.fillComboView(current ?? menuPicker.store.at(0), Boolean(current));
  }

  #showTextures(): void {
    // The textures do not depend on what is selected, so one gallery serves for good.
    if (this.#textures) return;
    const records = g_oUserTexturePresets.map((imageUrl) => ({ imageUrl }));
    // A texture takes the same way as a picture from an address, but is always tiled, whatever
    // arrangement is set in the field.
    const choose = (record: ItemRecord): void =>
      this.panel.api?.fetchPicture(String(record.get('imageUrl')), (name) =>
        this.#fillWith(name, c_oKweFillBlipType.TILE),
      );
    // Nobody knows which texture a picture once was.
    this.#textures = this.#gallery('fill-textures', t.textTexture, records, choose, false);
    this.#textures.fillComboView(this.#textures.menuPicker.store.at(0));
  }

  /**
   * Takes a fill apart into the fields and the remembered values. Where objects differ, a value is
   * null: the control gets that null, while the remembered value stays as it was, so the next fill
   * made still has something to use. Null for the whole fill leaves the kind and the transparency
   * blank.
   */
  show(fill: kwe_CShapeFill | null): void {
    const { fill: look = null, transparent = null } = fill ?? {};
    // Gradients without common colours are as different as fills of two kinds.
    const hasNoStops = look instanceof kwe_CFillGrad && !look.Colors?.length;
    const type = hasNoStops ? null : (fill?.type ?? null);
    this.#type.setValue(type);
    this.#isPicture = look instanceof kwe_CFillBlip;
    if (look instanceof kwe_CFillSolid) {
      this.#solid = look.color ?? this.#solid;
      showColor(this.#colors.solid, look.color);
    } else if (look instanceof kwe_CFillHatch) {
      // Two fields on purpose: #shownPattern may be null, so that nothing is marked, while
      // PatternFillType keeps the last real pattern for #make.
      this.#shownPattern = look.PatternType;
      this.PatternFillType = look.PatternType ?? this.PatternFillType;
      this.#front = look.fgClr ?? this.#front;
      this.#back = look.bgClr ?? this.#back;
      showColor(this.#colors.front, look.fgClr);
      showColor(this.#colors.back, look.bgClr);
    } else if (look instanceof kwe_CFillBlip) {
      this.BlipFillType = look.type;
      this.#arrangement.setValue(look.type);
    } else if (type === FILL_TYPE_GRAD) this.gradient.show(look as kwe_CFillGrad);
    // Opacity becomes percent: 255 gives 0, 0 gives 100 and 128 gives about 49.8. A missing
    // opacity counts as 0 percent if the kind is known, and as blank if it is not.
    this.#transparency.setValue(transparent === null ? (type === null ? null : 0) : 100 - (100 * transparent) / opaque);
    // This comes last, because the pattern gallery marks what #shownPattern was set to above.
    this.ShowHideElem(type);
  }
}
