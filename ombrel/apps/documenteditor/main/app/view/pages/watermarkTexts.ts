/*
 * Hands the English wording of the watermark dialog to texts under one common name; the five
 * entries in capitals are also the ready-made watermark texts that the dialog offers.
 */
import { texts } from '../../../../../common/main/lib/util/Locale.ts';

export const watermarkTexts = texts('DE.Views.Watermark', {
  textTitle: 'Watermark',
  textKind: 'Watermark',
  textNone: 'None',
  textText: 'Text',
  textPicture: 'Picture',
  textFont: 'Font',
  textSize: 'Size',
  textAutomatic: 'Automatic',
  textColor: 'Color',
  textChoose: 'Choose a picture…',
  textScale: 'Scale',
  textLayout: 'Layout',
  textDiagonal: 'Diagonal',
  textHorizontal: 'Horizontal',
  strPale: 'Semi-transparent',
  textConfidential: 'CONFIDENTIAL',
  textDraft: 'DRAFT',
  textSample: 'SAMPLE',
  textUrgent: 'URGENT',
  textDoNotCopy: 'DO NOT COPY',
});
