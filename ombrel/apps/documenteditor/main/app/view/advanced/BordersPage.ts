/*
 * Lets the user draw the lines and the background of a table or of its selected cells. The scope
 * decides which settings `#read` fetches; the chosen width and color are kept until a click on the
 * preview or on a preset button makes a line of them. Clicks end in `#set` or `#setCells`, which
 * write the line both to the borders being shown and to the shared `changed` record, and then
 * `#show` draws the preview again. When the cells have space between them, the outer lines belong
 * to the frame of the table and the rest to the cells.
 */
import { mmPerPoint } from '#pravik/common/base/units.ts';
import { CBorders, kwe_CTextBorder } from '#pravik/word/interface/paragraphRecords.ts';
import { CBackground, type CTableProp } from '#pravik/word/interface/tableRecords.ts';
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { ButtonColored } from '../../../../../common/main/lib/component/ButtonColored.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { Metric } from '../../../../../common/main/lib/util/Metric.ts';
import { type PaletteColor, ThemeColor } from '../../../../../common/main/lib/util/ThemeColor.ts';
import { type FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import { themePalette, toPalette } from '../../../../../common/main/lib/view/settings/colors.ts';
import type { TextEditorApi } from '../../engine.ts';
import { tableSettingsTexts } from '../tableSettingsTexts.ts';
import { type BorderLetter, BorderPreview, borderLetters, borderSides, previewMarkup } from './BorderPreview.ts';
import { tableTexts as t } from './texts.ts';

/** In points. */
const widths = [0.5, 1, 1.5, 2.25, 3, 4.5, 6];
/**
 * A chosen color equal to this means no background, so `#setBackground` compares with it before it
 * makes an RGB color.
 */
const noColor = 'transparent';

/** The letters of the lines that a button shows, and no others. */
const presets = [
  ['', 'btn-border-no', 'tipNone'],
  ['lrtb', 'btn-border-out', 'tipOuter'],
  ['cm', 'btn-border-in', 'tipInner'],
  ['lrtbcm', 'btn-border-all', 'tipAll'],
] as const;

/**
 * The names given to the rows, and the class `preset-buttons`, have to match those that the
 * constructor of `BordersPage` asks the dialog for.
 */
export const bordersRows = (): Markup => html`<div class="setting-columns">
    ${fieldRow(t.textScope, 'scope')}${fieldRow(t.textCellsBackground, 'background')}
    ${fieldRow(tableSettingsTexts.textBorderWidth, 'border-width')}${fieldRow(tableSettingsTexts.textBorderColor, 'border-color')}
  </div>
  <p class="hint">${t.textBorderHint}</p>
  <div class="preset-buttons"></div>
  ${previewMarkup()}`;

type Scope = 'table' | 'cells';

/** The lines around cells and between them, and what is behind the cells. */
export class BordersPage {
  readonly #preview: BorderPreview;
  readonly #background: ButtonColored;
  #width = widths[0]!;
  #color: PaletteColor = '000000';
  #scope: Scope;
  /** What is shown: of the cells, and of the frame of a table with space between them. */
  #borders!: CBorders;
  /**
   * Read once from the settings. A change of scope replaces `#borders` but not this, because the
   * frame is the table's whichever cells are meant.
   */
  readonly #frame: CBorders;
  #isSpaced: boolean;

  constructor(
    dialog: FieldsDialog,
    private readonly api: TextEditorApi,
    settings: CTableProp,
    private readonly changed: CTableProp,
  ) {
    this.#scope = api.kwe_hasSelectedCells() ? 'cells' : 'table';
    this.#frame = settings.TableBorders ?? new CBorders();
    // Only the type counts here: a spacing of 0 is still a spacing, while null and undefined mean
    // that the cells touch.
    this.#isSpaced = typeof settings.CellSpacing === 'number';
    dialog.choiceField(
      'scope',
      t.textScope,
      [
        ['table', t.textWholeTable],
        ['cells', t.textSelectedCells],
      ],
      this.#scope,
      (scope) => {
        // The scope has to be set first, since `#read` asks the editor for the settings of that
        // scope.
        this.#scope = scope;
        this.#read();
      },
    );
    dialog.choiceField(
      'border-width',
      tableSettingsTexts.textBorderWidth,
      widths.map((width) => [width, `${width} ${Metric.getMetricName(Metric.c_MetricUnits.pt)}`] as const),
      this.#width,
      (width) => {
        this.#width = width;
      },
    );
    const color = this.#colorButton(dialog, 'border-color', tableSettingsTexts.textBorderColor, false, (chosen) => {
      this.#color = chosen;
    });
    // `#colorButton` starts each button with `noColor`, so the line color in use has to be shown
    // separately.
    color.setColor(this.#color);
    this.#background = this.#colorButton(dialog, 'background', t.textCellsBackground, true, (chosen) =>
      this.#setBackground(chosen),
    );
    for (const [letters, iconCls, hint] of presets) {
      const look = { cls: 'btn-toolbar', iconCls, hint: tableSettingsTexts[hint], canFocused: true };
      new Button({ parentEl: dialog.place('preset-buttons'), ...look }).on('click', () => this.#setAll(letters));
    }
    this.#preview = new BorderPreview(
      dialog.place('border-preview'),
      (letter) => this.#toggle(letter),
      () => this.#toggleCells(),
    );
    // Comes last because `#read` sets the color of the background button and draws the preview,
    // and both must exist by then.
    this.#read();
  }

  #colorButton(
    dialog: FieldsDialog,
    name: string,
    hint: string,
    transparent: boolean,
    onChosen: (color: PaletteColor) => void,
  ): ButtonColored {
    const look = { cls: 'btn-toolbar btn-color', colorLine: 'box' as const, color: noColor, canFocused: true };
    const button = new ButtonColored({
      parentEl: dialog.place(name),
      ...look,
      hint,
      menu: true,
      palette: { transparent },
    });
    button.updateColors(themePalette(this.api.kwe_getThemeColors()));
    button.on('color:select', (_button: ButtonColored, color: PaletteColor) => onChosen(color));
    return button;
  }

  /** What was chosen for other cells is forgotten. */
  #read(): void {
    const settings = this.api.kwe_getTableSettings(this.#scope === 'table');
    this.#borders = settings?.CellBorders ?? new CBorders();
    // Lines and background picked for the former scope would otherwise be applied to the new one.
    // `TableBorders` is kept, as the frame does not depend on the scope.
    this.changed.CellBorders = undefined;
    this.changed.CellsBackground = undefined;
    const { Value, Color } = settings?.CellsBackground ?? {};
    // A background counts as filled only with a `Value` of 0 and a color; any other combination is
    // shown as transparent. `#setBackground` writes by the same rule: 0 with a color, 1 without.
    this.#background.setColor(Value === 0 && Color ? toPalette(Color) : noColor);
    this.#show();
  }

  #setBackground(color: PaletteColor): void {
    const background = new CBackground();
    background.put_Value(color === noColor ? 1 : 0);
    if (color !== noColor) background.put_Color(ThemeColor.getRgbColor(color));
    this.changed.CellsBackground = background;
    this.changed.CellSelect = this.#scope === 'cells';
  }

  /** The table gets space between its cells, or loses it. */
  setSpaced(isSpaced: boolean): void {
    this.#isSpaced = isSpaced;
    this.#show();
  }

  #show(): void {
    const { c, l, m, t: top } = borderSides;
    // Cells that stand apart have the lines that would be between them.
    const ofCell =
      this.#borders[c] ?? this.#borders[m] ?? this.#borders[l] ?? this.#borders[top] ?? new kwe_CTextBorder();
    // The preview asks for its lines letter by letter, so that with spacing it gets the outer ones
    // from the frame and the inner ones from the cells. The second argument is null when the cells
    // touch.
    this.#preview.show((letter) => this.#shownBorders(letter)[borderSides[letter]], this.#isSpaced ? ofCell : null);
  }

  /**
   * The letters `c` and `m` stay with the cells even when there is space. Without space no line is
   * of the frame.
   */
  #isOfFrame(letter: BorderLetter): boolean {
    return this.#isSpaced && letter !== 'c' && letter !== 'm';
  }

  #shownBorders(letter: BorderLetter): CBorders {
    return this.#isOfFrame(letter) ? this.#frame : this.#borders;
  }

  /**
   * A hidden line is a border with `Value` 0, not a missing one, so that the change says the line
   * must go. The size is in millimetres: 1.5 points become about 0.53.
   */
  #makeBorder(isShown: boolean): kwe_CTextBorder {
    const Color = ThemeColor.getRgbColor(this.#color);
    return new kwe_CTextBorder({ Value: isShown ? 1 : 0, Size: this.#width * mmPerPoint, Color });
  }

  /** A line that looks as chosen goes; any other takes the chosen look. */
  #isToShow(border: kwe_CTextBorder | undefined): boolean {
    // Sizes are compared with a tolerance of 0.01 mm, as conversion from points leaves small
    // differences; the closest widths on offer are about 0.18 mm apart, so they are not confused.
    // With 1 point black chosen, a line of 1 point black gives false and is hidden, one of 3
    // points gives true and becomes 1 point. A missing border gives true.
    const next = this.#makeBorder(true);
    const { Value, Size, Color } = border ?? {};
    const isSame = Value === 1 && Math.abs((Size ?? 0) - next.Size!) < 0.01;
    return !(isSame && (['r', 'g', 'b'] as const).every((channel) => Color?.[channel] === next.Color![channel]));
  }

  /**
   * The shown record is changed for the preview, and `changed` for the table. The part in
   * `changed` is made at the first line that is set and then reused, so that several clicks add
   * up.
   */
  #set(letter: BorderLetter, border: kwe_CTextBorder): void {
    const side = borderSides[letter];
    this.#shownBorders(letter)[side] = border;
    const part = this.#isOfFrame(letter) ? 'TableBorders' : 'CellBorders';
    this.changed[part] ??= new CBorders();
    this.changed[part][side] = border;
    this.changed.CellSelect = this.#scope === 'cells';
  }

  #toggle(letter: BorderLetter): void {
    this.#set(letter, this.#makeBorder(this.#isToShow(this.#shownBorders(letter)[borderSides[letter]])));
    this.#show();
  }

  /**
   * Starts a new `CellBorders`, so lines set earlier for the cells are replaced. The sides all
   * share one border object.
   */
  #setCells(border: kwe_CTextBorder): void {
    this.changed.CellBorders = new CBorders();
    this.changed.CellSelect = this.#scope === 'cells';
    for (const side of Object.values(borderSides)) {
      this.#borders[side] = border;
      this.changed.CellBorders[side] = border;
    }
  }

  /**
   * One inner line decides for all sides: if it already looks as chosen, the cells lose their
   * lines, otherwise they all take the chosen look.
   */
  #toggleCells(): void {
    this.#setCells(this.#makeBorder(this.#isToShow(this.#borders.InsideV ?? this.#borders.InsideH)));
    this.#show();
  }

  #setAll(letters: string): void {
    for (const letter of borderLetters) this.#set(letter, this.#makeBorder(letters.includes(letter)));
    // Has to follow the loop, because it replaces the cell lines set there. With space between
    // cells, `lrtb` shows the frame and hides all lines of the cells, while `cm` hides the frame
    // and gives the cells lines on all sides.
    if (this.#isSpaced) this.#setCells(this.#makeBorder(letters.includes('c')));
    this.#show();
  }
}
