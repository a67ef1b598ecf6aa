/*
 * Builds one form for two jobs: a table of contents or a table of figures, as isFigures says. The
 * constructor settles on a single settings object first, and the callback of each field writes
 * into that object as soon as something changes. OK then hands the same object to the editor, so
 * nothing has to be collected from the fields at the end. Page numbers and right alignment also
 * call update, which disables the fields that have no meaning without them.
 */
import {
  c_oKweTabLeader,
  c_oKweTOCStylesType as contentLooks,
  c_oKweTOFStylesType as figureLooks,
} from '#pravik/common/base/codes/textFormatting.ts';
import { CTableOfContentsPr } from '#pravik/word/references/CTableOfContentsPr.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { referencesTexts as t } from './texts.ts';

/**
 * Upper end of the field for levels; the lower end is the first level of the range.
 */
const deepestLevel = 9;

const looksOfContents: readonly Choice<number>[] = [
  [contentLooks.Current, t.textLookCurrent],
  [contentLooks.Simple, t.textLookSimple],
  [contentLooks.Standard, t.textLookStandard],
  [contentLooks.Modern, t.textLookModern],
  [contentLooks.Classic, t.textLookClassic],
  [contentLooks.Web, t.textLookWeb],
];
const looksOfFigures: readonly Choice<number>[] = [
  [figureLooks.Current, t.textLookCurrent],
  [figureLooks.Simple, t.textLookSimple],
  [figureLooks.Classic, t.textLookClassic],
  [figureLooks.Distinctive, t.textLookDistinctive],
  [figureLooks.Centered, t.textLookCentered],
  [figureLooks.Formal, t.textLookFormal],
  [figureLooks.Web, t.textLookWeb],
];
const leaders: readonly Choice<number>[] = [
  [c_oKweTabLeader.None, t.textLeaderNone],
  [c_oKweTabLeader.Dot, '……'],
  [c_oKweTabLeader.Hyphen, '- - -'],
  [c_oKweTabLeader.Underscore, '____'],
];

/** How the captions of pictures are numbered. */
const figures = 'Figure';

/** Asks what a table of contents lists, or a table of figures, and how it looks. */
export class TableOfContentsDialog extends FieldsDialog {
  /**
   * The markup given to super has only empty places; the fields are put into them afterwards, by
   * the class names used here.
   */
  constructor(api: TextEditorApi, isFigures: boolean) {
    const known = api.kwe_GetTableOfContentsPr();
    // Settings count as known only if they are of the kind asked for: a caption marks a table of
    // figures. With a table of contents at hand and isFigures true, this compares false with true,
    // and new settings are made instead.
    const isKnown = known !== null && (known.get_Caption() !== undefined) === isFigures;
    const settings = isKnown ? known : new CTableOfContentsPr();
    const labels = isFigures ? api.kwe_getCaptionLabels() : [];
    // Equations have numbers, too, but are seldom listed.
    if (isFigures && !isKnown) settings.put_Caption(labels.includes(figures) ? figures : (labels[0] ?? ''));
    super({
      title: isFigures ? t.textFiguresTitle : t.capContents,
      contentWidth: 320,
      pages: [
        {
          id: 'id-dlg-contents',
          caption: t.capContents,
          content: html`${
            isFigures
              ? html`${fieldRow(t.textCaption, 'contents-caption')}<div class="contents-label"></div>`
              : fieldRow(t.textLevels, 'contents-levels')
          }${fieldRow(t.textLooks, 'contents-looks')}
            <div class="contents-pages"></div><div class="contents-right"></div>
            ${fieldRow(t.textLeader, 'contents-leader')}
            <div class="contents-links"></div>`,
        },
      ],
      // With any other result the editor isn't called.
      handler: (result) => {
        if (result === 'ok') api.kwe_AddTableOfContents(settings);
      },
    });
    if (isFigures) {
      const captions = labels.map((label): Choice<string> => [label, label]);
      this.choiceField('contents-caption', t.textCaption, captions, settings.get_Caption(), (caption) =>
        settings.put_Caption(caption),
      );
      this.checkField('contents-label', t.strWithLabel, settings.IsIncludeLabelAndNumber(), (isOn) =>
        settings.put_IncludeLabelAndNumber(isOn),
      );
    } else {
      // A start of 0 or less becomes 1. A table of levels 2 to 4 keeps its 2: choosing 5 stores
      // the range 2 to 5, and the field takes nothing below 2.
      const start = Math.max(1, settings.get_OutlineStart());
      this.numberField(
        'contents-levels',
        settings.get_OutlineEnd() > 0 ? settings.get_OutlineEnd() : null,
        (level) => settings.put_OutlineRange(start, level),
        { defaultUnit: '', allowDecimal: false, minValue: start, maxValue: deepestLevel, ariaLabel: t.textLevels },
      );
    }
    const looks = isFigures ? looksOfFigures : looksOfContents;
    // A look whose value is 0 is stored as undefined.
    this.choiceField('contents-looks', t.textLooks, looks, api.kwe_GetTableLook(isFigures), (look) =>
      settings.put_StylesType(look || undefined),
    );
    this.checkField('contents-pages', t.strPageNumbers, settings.get_ShowPageNumbers(), (isOn) => {
      settings.put_ShowPageNumbers(isOn);
      update();
    });
    const right = this.checkField('contents-right', t.strRightAlign, settings.get_RightAlignTab(), (isOn) => {
      settings.put_RightAlignTab(isOn);
      update();
    });
    // Dots are what the field shows if the settings name no leader.
    const leader = this.choiceField(
      'contents-leader',
      t.textLeader,
      leaders,
      settings.get_TabLeader() ?? c_oKweTabLeader.Dot,
      (value) => settings.put_TabLeader(value),
    );
    this.checkField('contents-links', t.strLinks, settings.get_Hyperlink(), (isOn) => settings.put_Hyperlink(isOn));
    // Defined after the fields it needs; the callbacks above can name it because they run later,
    // on a change.
    const update = (): void => {
      right.setDisabled(!settings.get_ShowPageNumbers());
      // A leader fills the gap before a right-aligned number, so it needs both switches: with
      // numbers on and alignment off, only the leader is disabled.
      leader.setDisabled(!settings.get_ShowPageNumbers() || !settings.get_RightAlignTab());
    };
    update();
  }
}
