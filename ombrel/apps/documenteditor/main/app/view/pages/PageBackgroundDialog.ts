/*
 * Edits the paper colour and the page borders in one dialog. The set of ticked sides and the
 * partly filled look are kept apart from the changes for the editor, because a chosen look applies
 * to whichever sides are ticked at the end. On OK the handler compares the ticked sides with those
 * in the document, builds a border record for each side that differs or needs the new look, and
 * sends the changes with the chosen range of sections. Nothing is sent if nothing changed.
 */
import {
  c_oKweSectionApplyType,
  section_borders_DisplayAllPages,
  section_borders_DisplayFirstPage,
  section_borders_DisplayNotFirstPage,
  section_borders_OffsetFromPage,
  section_borders_OffsetFromText,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import { border_Single } from '#pravik/common/base/codes/borders.ts';
import { mmPerPoint } from '#pravik/common/base/units.ts';
import type { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import type { PageLook } from '#pravik/word/api/pages/pageSetupApi.ts';
import { kwe_CTextBorder } from '#pravik/word/interface/paragraphRecords.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { Metric } from '../../../../../common/main/lib/util/Metric.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { borderLines } from '../borderLines.ts';
import { choiceOfSections } from './choiceOfSections.ts';
import { pageTexts as t } from './texts.ts';

const widths = [0.25, 0.5, 0.75, 1, 1.5, 2.25, 3, 4.5, 6];
/** In points: files hold no more. */
const usualSpace = (offset: number): number => (offset === section_borders_OffsetFromPage ? 24 : 4);
const mostSpace = 31;
/**
 * The pattern for a first border: half a point wide and 24 points from the edge of the page, both
 * converted to millimetres.
 */
const usualLine = new kwe_CTextBorder({
  Size: mmPerPoint / 2,
  Space: usualSpace(section_borders_OffsetFromPage) * mmPerPoint,
});

const sides = ['Top', 'Bottom', 'Left', 'Right'] as const;
const pages: readonly Choice<number>[] = [
  [section_borders_DisplayAllPages, t.textAllPages],
  [section_borders_DisplayFirstPage, t.textFirstPage],
  [section_borders_DisplayNotFirstPage, t.textNotFirstPage],
];
const edges: readonly Choice<number>[] = [
  [section_borders_OffsetFromPage, t.textFromEdge],
  [section_borders_OffsetFromText, t.textFromText],
];

/** The colour of the paper, and the lines around the pages. */
export class PageBackgroundDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    const now = api.kwe_GetPageLook();
    const changed: PageLook = {};
    /** The look of the lines, as far as somebody has chosen it. */
    const look: Partial<Pick<kwe_CTextBorder, 'Kind' | 'Size' | 'Space' | 'Color'>> = {};
    // A side counts as bordered only if its record has the Value 1; a missing record, or one with
    // another value, means no line.
    const isShown = (side: (typeof sides)[number]): boolean => now[side]?.Value === 1;
    // Follows the check boxes, while isShown keeps answering from the document as it was when the
    // dialog opened. The handler needs both to find the difference.
    const shown = new Set(sides.filter(isShown));
    const shownSide = sides.find(isShown);
    // New lines look like those that are there. The first ones are measured from the edge of the page.
    const model = shownSide ? now[shownSide]! : usualLine;
    // Without a bordered side the stored reference is ignored, so that it agrees with the 24
    // points of the usual line.
    const offset = (shownSide && now.OffsetFrom) ?? section_borders_OffsetFromPage;
    let place: number = c_oKweSectionApplyType.All;
    super({
      isOfWhole: true,
      title: t.textBackground,
      contentWidth: 400,
      pages: [
        {
          id: 'id-dlg-page-background',
          caption: t.textBackground,
          content: html`<div class="setting-columns">${fieldRow(t.textPageColor, 'paper')}</div>
            <p class="hint">${t.textBorders}</p>
            <div class="setting-columns">${sides.map((side) => html`<div class="border-${side}"></div>`)}</div>
            <div class="setting-columns">
              ${fieldRow(t.textLineKind, 'line-kind')}${fieldRow(t.textLineWidth, 'line-width')}${fieldRow(t.textLineColor, 'line-color')}
              ${fieldRow(t.textMeasuredFrom, 'offset')}${fieldRow(t.textLineDistance, 'space')}
              ${fieldRow(t.textOnPages, 'on-pages')}${fieldRow(t.textApplyTo, 'apply')}
            </div>`,
        },
      ],
      handler: (result) => {
        if (result !== 'ok') return;
        for (const side of sides) {
          // Skips a side whose tick is unchanged, unless it is shown and some part of the look was
          // chosen. With Top and Left ticked from the start and only a new width chosen, those two
          // are rewritten and Bottom and Right are left out.
          if (shown.has(side) === isShown(side) && !(shown.has(side) && Object.keys(look).length)) continue;
          const old = isShown(side) ? now[side] : model;
          // Later spreads win: the chosen look overrides the old line, or the model for a new
          // side. A side that was unticked keeps its other properties and only gets the Value 0,
          // plus the chosen look.
          changed[side] = new kwe_CTextBorder({ ...old, ...look, Value: shown.has(side) ? 1 : 0 });
        }
        // The first borders need their reference written along with them, since their distance
        // depends on it. A reference that the user picked stays.
        if (shown.size && !shownSide) changed.OffsetFrom ??= offset;
        if (Object.keys(changed).length) api.kwe_SetPageLook(place, changed);
      },
    });
    const themeColors = api.kwe_getThemeColors();
    this.colorField('paper', t.textPageColor, themeColors, now.Paper, (color) => {
      changed.Paper = color;
    });

    const boxes = sides.map((side) =>
      this.checkField(`border-${side}`, t[`textSide${side}`], shown.has(side), (isOn) => {
        if (isOn) shown.add(side);
        else shown.delete(side);
      }),
    );
    /** Who chooses a line for no side wants one around the page. */
    const setLook = (chosen: typeof look): void => {
      Object.assign(look, chosen);
      // The size is read once, before the loop, so ticking the first box does not keep the other
      // three from being ticked. With at least one side shown, the boxes are left alone.
      if (!shown.size) for (const box of boxes) box.setValue(true);
    };
    this.choiceField('line-kind', t.textLineKind, borderLines, model.Kind ?? border_Single, (Kind) => {
      setLook({ Kind });
      changed.Kind = Kind;
    });
    const points = Metric.getMetricName(Metric.c_MetricUnits.pt);
    const width = (model.Size ?? 0) / mmPerPoint;
    // Stored widths come from millimetres and may be slightly off, so a width within 0.05 points
    // of an entry selects it: 0.48 finds 0.5. A width of 2 points matches no entry and leaves the
    // choice without a value.
    this.choiceField(
      'line-width',
      t.textLineWidth,
      widths.map((one) => [one, `${one} ${points}`] as const),
      widths.find((one) => Math.abs(one - width) < 0.05),
      (chosen) => setLook({ Size: chosen * mmPerPoint }),
    );
    // Spreading null adds nothing, so a missing colour leaves the one chosen before in place.
    const setLineColor = (Color: kwe_CColor | null): void => setLook({ ...(Color && { Color }) });
    this.colorField('line-color', t.textLineColor, themeColors, model.Color, setLineColor, false);
    // Writes to the look directly instead of through setLook, so a new distance alone does not
    // tick any sides.
    const space = this.numberField(
      'space',
      Math.round((model.Space ?? 0) / mmPerPoint),
      (chosen) => {
        look.Space = chosen * mmPerPoint;
      },
      {
        defaultUnit: Metric.txtPt,
        allowDecimal: false,
        minValue: 0,
        maxValue: mostSpace,
        ariaLabel: t.textLineDistance,
      },
    );
    // A distance means something else from the page edge than from the text, so a new reference
    // also resets it to 24 or 4 points. As this fills the look, the sides already shown are
    // rewritten with the new distance too.
    this.choiceField('offset', t.textMeasuredFrom, edges, offset, (edge) => {
      changed.OffsetFrom = edge;
      look.Space = usualSpace(edge) * mmPerPoint;
      space.setValue(usualSpace(edge), true);
    });
    this.choiceField('on-pages', t.textOnPages, pages, now.Display, (display) => {
      changed.Display = display;
    });
    this.choiceField('apply', t.textApplyTo, choiceOfSections, place, (type) => {
      place = type;
    });
  }
}
