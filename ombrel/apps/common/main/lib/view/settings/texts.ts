import { texts } from '../../util/Locale.ts';

/** What the panels of several kinds of objects say alike. */
export const panelTexts = texts('Common.Views.PanelBase', {
  textClose: 'Close',
  textSize: 'Size',
  textWidth: 'Width',
  textHeight: 'Height',
  textKeepRatio: 'Constant proportions',
  textTransparency: 'Transparency',
  textColor: 'Color',
});

/** What the panels are called. */
export const paneTexts = texts('Common.Views.ObjectPanes', {
  textEditData: 'Edit data…',
  textSaveAsPicture: 'Save as picture…',
  textNoPicture: 'The picture could not be saved.',
  textLinkedData: 'Linked data…',
  textShape: 'Shape',
  textPicture: 'Picture',
  textChart: 'Chart',
  textTextArt: 'Text art',
  textSignatures: 'Signatures',
  textSlide: 'Slide',
  textSettings: 'Settings…',
});

/** Screen readers tell the pictures of a gallery apart by their places. */
export const numbered = (records: readonly object[], name: string): object[] =>
  records.map((record, index) => ({ ...record, tip: `${name} ${index + 1}` }));
