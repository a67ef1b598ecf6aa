/*
 * Keeps the words for drawing shapes, text boxes, decorative texts and motion paths, and for
 * editing points, each under a key.
 */
import { texts } from '../../util/Locale.ts';

export const newDrawingTexts = texts('Common.Views.NewDrawings', {
  capShape: 'Shape',
  tipShape: 'Draw a shape or a line',
  capTextBox: 'Text Box',
  tipInsertText: 'Draw a text box',
  textHorizontal: 'Horizontal text box',
  textVertical: 'Vertical text box',
  capTextArt: 'Text Art',
  tipTextArt: 'Insert decorative text',
  textYourText: 'Your text here',
  textEditPoints: 'Edit points',
  textMotionPath: 'Draw a motion path',
});
