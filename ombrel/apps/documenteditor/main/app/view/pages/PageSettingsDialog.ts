/*
 * Edits margins, paper, section start and page numbers on three pages of one dialog. The current
 * properties only fill the fields; what the user changes goes into a second, empty properties
 * object and a separate record for the numbers. Width, height and orientation influence one
 * another, and the two fields for the range of sections show the same value. On OK the changes are
 * laid over each section in that range, and only if the text keeps enough room in all of them does
 * the editor receive the changes.
 */
import {
  c_oKwePageOrientation,
  c_oKweSectionApplyType,
  c_oKweSectionBreakType,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingFormat as formats } from '#pravik/common/base/codes/numberingFormats.ts';
import { CorrectMMToTwips, longestLength } from '#pravik/common/base/units.ts';
import type { SectionNumbers } from '#pravik/word/api/pages/pageSetupApi.ts';
import { CDocumentSectionProps } from '#pravik/word/sections/CDocumentSectionProps.ts';
import type { MetricSpinner } from '../../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { warning } from '../../../../../common/main/lib/component/messageBoxes.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { choiceOfSections } from './choiceOfSections.ts';
import { pageTexts as t } from './texts.ts';

const { PagePortrait, PageLandscape } = c_oKwePageOrientation;
const { NextPage, Continuous, EvenPage, OddPage, Column } = c_oKweSectionBreakType;

/**
 * The order must match that of the pages passed to super, because the page to open is selected by
 * its index here.
 */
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

type Sheet = Pick<CDocumentSectionProps, 'W' | 'H'>;
/** Many files turn a page by its size alone. */
const orientationOf = ({ W = 0, H = 0 }: Sheet): number => (W > H ? PageLandscape : PagePortrait);

/**
 * The pages of the section with the cursor: their margins and size, how the section begins, and their numbers. Where there
 * are several, their pages can change with it.
 */
export class PageSettingsDialog extends FieldsDialog {
  constructor(api: TextEditorApi, page: (typeof pages)[number] = 'margins') {
    const now = api.kwe_GetSectionProps() ?? new CDocumentSectionProps();
    // A field left undefined here is one that nobody has changed. Both sheet and given rely on
    // this to tell new values from present ones.
    const changed = new CDocumentSectionProps();
    const present = api.kwe_GetSectionNumbers();
    const numbering: SectionNumbers = {};
    let place: number = c_oKweSectionApplyType.Current;
    const hasOthers = api.kwe_GetSectionsProps(c_oKweSectionApplyType.All).length > 1;
    // With a single section there is nothing to choose, so the row is left out, and no choice
    // field may then be made for it.
    const placeRow = (name: string): Markup => (hasOthers ? fieldRow(t.textApplyTo, name) : html``);
    super({
      title: t.textPageSettings,
      contentWidth: 340,
      pages: [
        {
          id: 'id-dlg-page-margins',
          caption: t.textMargins,
          content: html`${fieldRow(t.textTop, 'top')}${fieldRow(t.textBottom, 'bottom')}${fieldRow(t.textLeft, 'left')}
            ${fieldRow(t.textRight, 'right')}${fieldRow(t.textGutter, 'gutter')}
            ${fieldRow(t.textGutterPlace, 'gutter-place')}<div class="mirrored"></div>${placeRow('margins-place')}`,
        },
        {
          id: 'id-dlg-page-paper',
          caption: t.textPaper,
          content: html`${fieldRow(t.textOrientation, 'orientation')}${fieldRow(t.textWidth, 'width')}
            ${fieldRow(t.textHeight, 'height')}${placeRow('paper-place')}`,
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
        // Sections can differ in size, so one that the user is not looking at may fail. A left
        // margin of 150 mm can suit a landscape section 297 mm wide, but with 60 mm on the right
        // it leaves nothing on a page 210 mm wide. A single failure holds back the whole change.
        if (!api.kwe_GetSectionsProps(place).every((section) => hasRoom({ ...section, ...given(changed) }))) {
          warning({ msg: t.textNoRoom });
          return true;
        }
        api.kwe_SetSectionProps(changed, numbering, place);
        return false;
      },
    });
    // Ties a length field to the property of the same meaning: the present value is displayed, and
    // a new one passes through CorrectMMToTwips before it is kept among the changes.
    const length = (name: string, caption: string, field: LengthName, minValue = 0): MetricSpinner =>
      this.lengthField(
        name,
        caption,
        now[field],
        (value) => {
          changed[field] = CorrectMMToTwips(value);
        },
        { minValue },
      );
    // Below nothing, the text keeps its place whatever the height of the header or footer.
    length('top', t.textTop, 'Top', -longestLength);
    length('bottom', t.textBottom, 'Bottom', -longestLength);
    length('left', t.textLeft, 'Left');
    length('right', t.textRight, 'Right');
    length('gutter', t.textGutter, 'Gutter');
    // The top wins over the side if both flags are set. The callback below writes both flags each
    // time, so choosing the left clears whichever was set before.
    const gutter = now.GutterAtTop ? 'top' : now.GutterRTL ? 'right' : 'left';
    this.choiceField('gutter-place', t.textGutterPlace, gutters, gutter, (place) => {
      changed.put_GutterAtTop(place === 'top');
      changed.put_GutterRTL(place === 'right');
    });
    this.checkField('mirrored', t.strMirrored, now.MirrorMargins, (isOn) => changed.put_MirrorMargins(isOn));

    // The sheet as it would be after OK: edited sides first, the present ones otherwise. It has to
    // be called anew after each edit.
    const sheet = (): Sheet => ({ W: changed.W ?? now.W, H: changed.H ?? now.H });
    const width = length('width', t.textWidth, 'W');
    const height = length('height', t.textHeight, 'H');
    const name = 'orientation';
    const orientation = this.choiceField(name, t.textOrientation, orientations, orientationOf(now), (value) => {
      const { W, H } = sheet();
      // Choosing the orientation already in force must not swap the sides. Otherwise a sheet of
      // 210 by 297 becomes 297 by 210, in the changes and in both fields.
      if (value === (changed.Orient ?? orientationOf(now))) return;
      changed.put_Orientation(value);
      changed.put_W(H);
      changed.put_H(W);
      this.showLength(width, H);
      this.showLength(height, W);
    });
    // A typed size decides the orientation too: at a height of 297 mm, a width of 300 turns the
    // page to landscape, while equal sides count as portrait. This reads the new length from the
    // changes, so the length must have been stored there before.
    for (const side of [width, height])
      side.on('change', () => {
        changed.put_Orientation(orientationOf(sheet()));
        orientation.setValue(changed.Orient);
      });
    const places = hasOthers ? ['margins-place', 'paper-place'] : [];
    // Choosing a range in either row sets it in both. The callback reads the finished array, so it
    // must not run while map is still building the fields.
    const fields = places.map((row) =>
      this.choiceField(row, t.textApplyTo, choiceOfSections, place, (value) => {
        place = value;
        for (const field of fields) field.setValue(value);
      }),
    );

    this.choiceField('section-start', t.textSectionStart, starts, present.type, (type) => {
      numbering.type = type;
    });
    this.choiceField('format', t.textNumberFormat, numbers, present.format, (format) => {
      numbering.format = format;
    });
    // A missing start means the same as the stored mark for numbers that run on. The field then
    // shows 1 but is disabled.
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
      // Turning continuation off takes the number standing in the field, or 1 if there is none, so
      // the section gets a definite start even if the user types nothing.
      numbering.start = isOn ? continued : (startAt.getNumberValue() ?? 1);
    });
    length('header-distance', t.textHeaderDistance, 'Header');
    length('footer-distance', t.textFooterDistance, 'Footer');
    this.setActiveCategory(pages.indexOf(page));
  }
}

type LengthName = 'Top' | 'Bottom' | 'Left' | 'Right' | 'Gutter' | 'W' | 'H' | 'Header' | 'Footer';
type Lengths = Pick<CDocumentSectionProps, LengthName>;

/**
 * Drops undefined entries before the spread in the handler. An undefined width would otherwise
 * replace the section's own, and hasRoom would count it as 0.
 */
const given = (props: CDocumentSectionProps): Partial<Lengths> =>
  Object.fromEntries(Object.entries(props).filter(([, value]) => value !== undefined));

/** Text stands below the header and above the footer, whatever the margins are. */
function hasRoom(page: Lengths): boolean {
  // Margins can be negative, so their size is what counts, and the larger of margin and header or
  // footer is taken. With a height of 297, a top of -25, a header of 12.5, a bottom of 20 and a
  // footer of 30, the text keeps 297 - 25 - 30 = 242 mm.
  const { W = 0, H = 0, Left = 0, Right = 0, Top = 0, Bottom = 0, Gutter = 0, Header = 0, Footer = 0 } = page;
  const height = H - Math.max(Math.abs(Top), Header) - Math.max(Math.abs(Bottom), Footer);
  return W - Left - Right - Gutter >= leastRoom && height >= leastRoom;
}
