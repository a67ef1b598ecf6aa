/*
 * Holds the English wording of mail merge, which the preview bar and the recipients dialog share.
 */
import { texts } from '../../../../../common/main/lib/util/Locale.ts';

/**
 * In textPlace, {0} is the number of the recipient counted from 1 and {1} is the count: index 0 of
 * 5 reads "1 of 5".
 */
export const mailMergeTexts = texts('DE.Views.MailMerge', {
  capMailMerge: 'Mail Merge',
  tipMailMerge: 'One letter for many recipients',
  mniRecipients: 'Recipients…',
  mniField: 'Insert field',
  mniPreview: 'Preview letters',
  mniMerge: 'Make all letters…',
  textRecipients: 'Recipients',
  textPaste: 'Paste a table: its first row names the fields, and each further row is a recipient.',
  textPlace: '{0} of {1}',
  tipPrevious: 'Previous recipient',
  tipNext: 'Next recipient',
  textClose: 'Close',
  textStop: 'Stop',
  textNotMade: 'The letters could not be made.',
});
