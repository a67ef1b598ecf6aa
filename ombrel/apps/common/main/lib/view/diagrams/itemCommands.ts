import type { ItemCommand } from '#pravik/common/smartart/model/items.ts';
import { texts } from '../../util/Locale.ts';

export const diagramTexts = texts('Common.Views.Diagrams', {
  textDiagram: 'SmartArt',
  textAddAfter: 'Add item after',
  textAddBelow: 'Add item below',
  textRemove: 'Remove item',
  textPromote: 'One level up',
  textDemote: 'One level down',
  textEarlier: 'Move earlier',
  textLater: 'Move later',
});

/** What people do with the items of a diagram, in the order in which it is offered. */
export const itemCommands = [
  ['addAfter', 'textAddAfter'],
  ['addBelow', 'textAddBelow'],
  ['earlier', 'textEarlier'],
  ['later', 'textLater'],
  ['promote', 'textPromote'],
  ['demote', 'textDemote'],
  ['remove', 'textRemove'],
] as const satisfies readonly (readonly [ItemCommand, keyof typeof diagramTexts])[];
