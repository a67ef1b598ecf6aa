import type { ItemCommand } from '#pravik/common/smartart/model/items.ts';
import { addIcons } from '../../component/icons/sprite.ts';
import { loadPart } from '../../component/loadPart.ts';
import type { FrameApi } from '../../core/engine.ts';
import type { diagramTexts } from './texts.ts';

addIcons({
  'btn-diagram': {
    line: 'M7.5 2.5h5v4h-5zM2.5 13.5h5v4h-5zM12.5 13.5h5v4h-5z',
    accent: 'M10 6.5v3.5M5 13.5V10h10v3.5',
  },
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
  ['turn', 'textTurn'],
] as const satisfies readonly (readonly [ItemCommand, keyof typeof diagramTexts])[];

/** Opens the gallery of layouts. */
export async function chooseLayout(api: FrameApi, onChosen: (layout: string) => void): Promise<void> {
  const module = await loadPart(async () => {
    // Without the layouts, the gallery would stay empty.
    await api.kwe_getSmartArtLayouts();
    return import('./DiagramGallery.ts');
  });
  if (module) new module.DiagramGallery(api, onChosen).show();
}
export const insertDiagram = (api: FrameApi): void =>
  void chooseLayout(api, (layout) => void api.kwe_insertSmartArt(layout));
export const changeDiagramLayout = (api: FrameApi): void =>
  void chooseLayout(api, (layout) => void api.kwe_setSmartArtLayout(layout));
