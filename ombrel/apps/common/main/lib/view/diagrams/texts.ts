/*
 * Keeps the words that the diagram panel, its commands and its warnings show. `itemCommands` names
 * its captions by these keys, and its type admits no others, so a key that is renamed here must
 * change there too.
 */
import { texts } from '../../util/Locale.ts';

export const diagramTexts = texts('Common.Views.Diagrams', {
  textDiagram: 'SmartArt',
  tipDiagram: 'Insert a list, a process or another diagram',
  textLayout: 'Change layout',
  textAddAfter: 'Add item after',
  textAddBelow: 'Add item below',
  textRemove: 'Remove item',
  textPromote: 'One level up',
  textDemote: 'One level down',
  textEarlier: 'Move earlier',
  textLater: 'Move later',
  textTurn: 'Turn around',
  textDamaged: 'Parts of this diagram are missing in the file. It stays as it is; another layout may help.',
  textHidden:
    'This layout has no place for some of the texts. They stay in the diagram, and another layout shows them again.',
  textFull: 'This layout has no place for another item here. Another layout may have one.',
});
