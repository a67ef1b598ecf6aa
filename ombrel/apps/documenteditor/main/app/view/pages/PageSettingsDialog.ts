import { c_oKwePageOrientation, c_oKweSectionBreakType } from '#pravik/common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingFormat as formats } from '#pravik/common/base/codes/numberingFormats.ts';
import type { SectionNumbers } from '#pravik/word/api/pageSetupApi.ts';
import { CDocumentSectionProps } from '#pravik/word/sections/CDocumentSectionProps.ts';
import type { MetricSpinner } from '../../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { warning } from '../../../../../common/main/lib/component/messageBoxes.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { longestLength } from '../../../../../common/main/lib/util/lengths.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { pageTexts as t } from './texts.ts';

const { PagePortrait, PageLandscape } = c_oKwePageOrientation;
const { NextPage, Continuous, EvenPage, OddPage, Column } = c_oKweSectionBreakType;

const pages = ['margins', 'paper', 'section'] as const;
/** The text keeps as much room, in millimetres. */
const leastRoom = 12.7;
const mostNumber = 32_767;
/** The start of numbers that run on. */
const continued = -1;

type Gutter = 'left' | 'right' | 'top';
const gutters: readonly Choice<Gutter>[] = [
  ['left', t.textLeft],
  ['right', t.textRight],
  ['top', t.textTop],
];
const orientations: readonly Choice<number>[] = [
  [PagePortrait, t.textPortrait],
  [PageLandscape, t.textLandscape],
];
const starts: readonly Choice<number>[] = [
  [NextPage, t.textOnNewPage],
  [Continuous, t.textOnSamePage],
  [EvenPage, t.textOnEvenPage],
  [OddPage, t.textOnOddPage],
  [Column, t.textInNewColumn],
];
const numbers: readonly Choice<number>[] = [
  [formats.Decimal, '1, 2, 3'],
  [formats.LowerLetter, 'a, b, c'],
  [formats.UpperLetter, 'A, B, C'],
  [formats.LowerRoman, 'i, ii, iii'],
  [formats.UpperRoman, 'I, II, III'],
  [formats.NumberInDash, '- 1 -, - 2 -, - 3 -'],
];

/** The pages of the section with the cursor: their margins and size, how the section begins, and their numbers. */
export class PageSettingsDialog extends FieldsDialog {
  constructor(api: TextEditorApi, page: (typeof pages)[number] = 'margins') {
    const now = api.kwe_GetSectionProps() ?? new CDocumentSectionProps();
    const changed = new CDocumentSectionProps();
    const present = api.kwe_GetSectionNumbers();
    const numbering: SectionNumbers = {};
    super({
      title: t.textPageSettings,
      contentWidth: 340,
      pages: [
        {
          id: 'id-dlg-page-margins',
          caption: t.textMargins,
          content: html`${fieldRow(t.textTop, 'top')}${fieldRow(t.textBottom, 'bottom')}${fieldRow(t.textLeft, 'left')}
            ${fieldRow(t.textRight, 'right')}${fieldRow(t.textGutter, 'gutter')}
            ${fieldRow(t.textGutterPlace, 'gutter-place')}<div class="mirrored"></div>`,
        },
        {
          id: 'id-dlg-page-paper',
          caption: t.textPaper,
          content: html`${fieldRow(t.textOrientation, 'orientation')}${fieldRow(t.textWidth, 'width')}
            ${fieldRow(t.textHeight, 'height')}`,
        },
        {
          id: 'id-dlg-page-section',
          caption: t.textSection,
          content: html`${fieldRow(t.textSectionStart, 'section-start')}${fieldRow(t.textNumberFormat, 'format')}
            <div class="continued"></div>${fieldRow(t.textStartAt, 'start-at')}
            ${fieldRow(t.textHeaderDistance, 'header-distance')}
            ${fieldRow(t.textFooterDistance, 'footer-distance')}`,
        },
      ],
      handler: (result) => {
        if (result !== 'ok') return false;
        if (!hasRoom({ ...now, ...given(changed) })) {
          warning({ msg: t.textNoRoom });
          return true;
        }
        api.kwe_SetSectionProps(changed, numbering);
        return false;
      },
    });
    const length = (name: string, caption: string, field: LengthName, minValue = 0): MetricSpinner =>
      this.lengthField(
        name,
        caption,
        now[field],
        (value) => {
          changed[field] = value;
        },
        { minValue },
      );
    // Below nothing, the text keeps its place whatever the height of the header or footer.
    length('top', t.textTop, 'Top', -longestLength);
    length('bottom', t.textBottom, 'Bottom', -longestLength);
    length('left', t.textLeft, 'Left');
    length('right', t.textRight, 'Right');
    length('gutter', t.textGutter, 'Gutter');
    const gutter = now.GutterAtTop ? 'top' : now.GutterRTL ? 'right' : 'left';
    this.choiceField('gutter-place', t.textGutterPlace, gutters, gutter, (place) => {
      changed.put_GutterAtTop(place === 'top');
      changed.put_GutterRTL(place === 'right');
    });
    this.checkField('mirrored', t.strMirrored, now.MirrorMargins, (isOn) => changed.put_MirrorMargins(isOn));

    const width = length('width', t.textWidth, 'W');
    const height = length('height', t.textHeight, 'H');
    this.choiceField('orientation', t.textOrientation, orientations, now.Orient, (value) => {
      if (value === (changed.Orient ?? now.Orient)) return;
      changed.put_Orientation(value);
      const [w, h] = [changed.H ?? now.H, changed.W ?? now.W];
      changed.put_W(w);
      changed.put_H(h);
      this.showLength(width, w);
      this.showLength(height, h);
    });

    this.choiceField('section-start', t.textSectionStart, starts, present.type, (type) => {
      numbering.type = type;
    });
    this.choiceField('format', t.textNumberFormat, numbers, present.format, (format) => {
      numbering.format = format;
    });
    const isContinued = (present.start ?? continued) === continued;
    const startAt = this.numberField(
      'start-at',
      isContinued ? 1 : present.start,
      (start) => {
        numbering.start = start;
      },
      { defaultUnit: '', allowDecimal: false, minValue: 0, maxValue: mostNumber, ariaLabel: t.textStartAt },
    );
    startAt.setDisabled(isContinued);
    this.checkField('continued', t.strContinueNumbers, isContinued, (isOn) => {
      startAt.setDisabled(isOn);
      numbering.start = isOn ? continued : (startAt.getNumberValue() ?? 1);
    });
    length('header-distance', t.textHeaderDistance, 'Header');
    length('footer-distance', t.textFooterDistance, 'Footer');
    this.setActiveCategory(pages.indexOf(page));
  }
}

type LengthName = 'Top' | 'Bottom' | 'Left' | 'Right' | 'Gutter' | 'W' | 'H' | 'Header' | 'Footer';
type Lengths = Pick<CDocumentSectionProps, LengthName>;

const given = (props: CDocumentSectionProps): Partial<Lengths> =>
  Object.fromEntries(Object.entries(props).filter(([, value]) => value !== undefined));

/** Text stands below the header and above the footer, whatever the margins are. */
function hasRoom(page: Lengths): boolean {
  const { W = 0, H = 0, Left = 0, Right = 0, Top = 0, Bottom = 0, Gutter = 0, Header = 0, Footer = 0 } = page;
  const height = H - Math.max(Math.abs(Top), Header) - Math.max(Math.abs(Bottom), Footer);
  return W - Left - Right - Gutter >= leastRoom && height >= leastRoom;
}
