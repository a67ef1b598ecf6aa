/*
 * Edits the frame at the cursor through one record: the fields start from its values and write
 * changes into it, and ok hands it to the engine as a whole. Some fields govern others: the height
 * rule switches the height field on and off, and an alignment switches off the distance in its
 * direction. Removal is kept apart as a flag, and on ok it wins over the other changes.
 */
import {
  c_oKweHAnchor,
  c_oKweVAnchor,
  c_oKweXAlign,
  c_oKweYAlign,
  linerule_AtLeast,
  linerule_Auto,
  linerule_Exact,
  wrap_Around,
  wrap_NotBeside,
} from '#pravik/common/base/codes/textFormatting.ts';
import { longestLength } from '#pravik/common/base/units.ts';
import type { MetricSpinner } from '../../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { Metric } from '../../../../../common/main/lib/util/Metric.ts';
import { advancedTexts } from '../../../../../common/main/lib/view/advanced/texts.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { textToolTexts as t } from './texts.ts';

/** Not aligned, but at a distance. */
const offset = -1;
/**
 * The offset entry exists for the list alone: when chosen, it is stored as a null XAlign with a
 * distance in X, so -1 does not get into the record.
 */
const across: readonly Choice<number>[] = [
  [offset, t.textOffset],
  [c_oKweXAlign.Left, t.textLeft],
  [c_oKweXAlign.Center, t.textCenter],
  [c_oKweXAlign.Right, t.textRight],
  [c_oKweXAlign.Inside, advancedTexts.textInside],
  [c_oKweXAlign.Outside, advancedTexts.textOutside],
];
const down: readonly Choice<number>[] = [
  [offset, t.textOffset],
  [c_oKweYAlign.Top, t.textTop],
  [c_oKweYAlign.Center, t.textCenter],
  [c_oKweYAlign.Bottom, t.textBottom],
  [c_oKweYAlign.Inside, advancedTexts.textInside],
  [c_oKweYAlign.Outside, advancedTexts.textOutside],
];
const columns: readonly Choice<number>[] = [
  [c_oKweHAnchor.Text, t.textColumn],
  [c_oKweHAnchor.Margin, t.textMargin],
  [c_oKweHAnchor.Page, t.textPage],
];
const paragraphs: readonly Choice<number>[] = [
  [c_oKweVAnchor.Text, t.textParagraph],
  [c_oKweVAnchor.Margin, t.textMargin],
  [c_oKweVAnchor.Page, t.textPage],
];
const heights: readonly Choice<number>[] = [
  [linerule_Auto, t.textAuto],
  [linerule_AtLeast, t.textAtLeast],
  [linerule_Exact, t.textExactly],
];

/** The frame at the cursor: its size and its place, and how text stands around it. */
export class FrameDialog extends FieldsDialog {
  constructor(api: TextEditorApi) {
    const record = api.kwe_GetFrameProps() ?? {};
    let isChanged = false;
    const set = (values: typeof record): void => {
      Object.assign(record, values);
      isChanged = true;
    };
    let isRemoved = false;
    super({
      title: t.textFrame,
      contentWidth: 340,
      pages: [
        {
          id: 'id-dlg-frame',
          caption: t.textFrame,
          content: html`${fieldRow(t.textWidth, 'width')}${fieldRow(t.textHeightRule, 'rule')}${fieldRow(t.textHeight, 'height')}
            ${fieldRow(t.textHorizontal, 'across')}${fieldRow(t.textDistance, 'x')}${fieldRow(t.textCountedFrom, 'xfrom')}
            ${fieldRow(t.textVertical, 'down')}${fieldRow(t.textDistance, 'y')}${fieldRow(t.textCountedFrom, 'yfrom')}
            ${fieldRow(t.textFromText, 'space')}
            <div class="around"></div><div class="box"></div><div class="remove"></div>`,
        },
      ],
      handler: (result) => {
        if (result !== 'ok') return;
        if (isRemoved) api.kwe_RemoveFrame();
        else if (isChanged) api.kwe_SetFrameProps(record);
      },
    });
    this.lengthField('width', t.textWidth, record.W, (W) => set({ W }));
    const height = this.lengthField('height', t.textHeight, record.H, (H) => set({ H }));
    // A record without a height, or with a height of 0, shows Auto whatever its HRule says. A
    // height without a rule counts as at least.
    const rule = record.H ? (record.HRule ?? linerule_AtLeast) : linerule_Auto;
    height.setDisabled(rule === linerule_Auto);
    this.choiceField('rule', t.textHeightRule, heights, rule, (HRule) => {
      height.setDisabled(HRule === linerule_Auto);
      // Auto clears the height along with setting the rule, so the record also reads as Auto by
      // the test above.
      set(HRule === linerule_Auto ? { HRule, H: null } : { HRule });
    });
    // A distance and an alignment take each other's place.
    const distance = (field: MetricSpinner): number | null => Metric.fnRecalcToMM(field.getNumberValue()) || null;
    // X and Y get a negative minimum of their own, so that a distance can also count the other way
    // from its anchor.
    const limits = { minValue: -longestLength };
    const x = this.lengthField('x', t.textDistance, record.X ?? 0, (X) => set({ X }), limits);
    // A number in XAlign means that the frame is aligned and the distance has no say. The test is
    // for the type because an alignment of 0 would fail a plain truth test.
    x.setDisabled(typeof record.XAlign === 'number');
    this.choiceField('across', t.textHorizontal, across, record.XAlign ?? offset, (value) => {
      x.setDisabled(value !== offset);
      // Going back to the offset takes up what still stands in the disabled field: Center sets X
      // to null in the record, but a shown 12 mm comes back as X: 12. A distance of 0 is stored as
      // null.
      set(value === offset ? { XAlign: null, X: distance(x) } : { XAlign: value, X: null });
    });
    const y = this.lengthField('y', t.textDistance, record.Y ?? 0, (Y) => set({ Y }), limits);
    y.setDisabled(typeof record.YAlign === 'number');
    // The same exchange for the vertical direction: Top sets YAlign and clears Y, while the offset
    // entry clears YAlign and reads Y from its field.
    this.choiceField('down', t.textVertical, down, record.YAlign ?? offset, (value) => {
      y.setDisabled(value !== offset);
      set(value === offset ? { YAlign: null, Y: distance(y) } : { YAlign: value, Y: null });
    });
    // A record without anchors shows the margin in both directions, but the record itself gets an
    // anchor only when one is chosen.
    const { Margin: usualAcross } = c_oKweHAnchor;
    const { Margin: usualDown } = c_oKweVAnchor;
    this.choiceField('xfrom', t.textCountedFrom, columns, record.HAnchor ?? usualAcross, (HAnchor) => set({ HAnchor }));
    this.choiceField('yfrom', t.textCountedFrom, paragraphs, record.VAnchor ?? usualDown, (VAnchor) =>
      set({ VAnchor }),
    );
    // One field stands for two values: it shows HSpace, and a change writes the same length to
    // VSpace too. A different VSpace stays as it is until then.
    this.lengthField('space', t.textFromText, record.HSpace ?? 0, (space) => set({ HSpace: space, VSpace: space }));
    // Anything other than wrap_NotBeside, a missing Wrap included, shows as text around the frame.
    this.checkField('around', t.strTextAround, record.Wrap !== wrap_NotBeside, (isAround) =>
      set({ Wrap: isAround ? wrap_Around : wrap_NotBeside }),
    );
    this.checkField('box', t.strBox, record.hasBox ?? false, (hasBox) => set({ hasBox }));
    // This sets a flag and leaves the record alone, so that clearing the box again before ok
    // brings the other edits back into force.
    this.checkField('remove', t.strRemoveFrame, false, (isOn) => {
      isRemoved = isOn;
    });
  }
}
