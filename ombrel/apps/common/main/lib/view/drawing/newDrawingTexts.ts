import { texts } from '../../util/Locale.ts';

export const newDrawingTexts = texts('Common.Views.NewDrawings', {
  capShape: 'Shape',
  tipShape: 'Draw a shape or a line',
  capTextBox: 'Text Box',
  tipTextBox: 'Draw a text box',
  capTextArt: 'Text Art',
  tipTextArt: 'Insert decorative text',
  textYourText: 'Your text here',
  tipPen: 'Draw by hand',
  tipMarker: 'Mark by hand',
  tipEraser: 'Erase what was drawn by hand',
  textEditPoints: 'Edit points',
});
