import type { ItemCommand } from '#pravik/common/smartart/model/items.ts';
import { addIcons } from '../../component/icons/sprite.ts';
import { loadDialog, loadPart } from '../../component/loadPart.ts';
import { warning } from '../../component/messageBoxes.ts';
import type { FrameApi } from '../../core/engine.ts';
import { diagramTexts } from './texts.ts';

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

export function changeItems(api: FrameApi, command: ItemCommand): void {
  const problem = api.kwe_changeSmartArt(command);
  if (problem) warning({ msg: problem === 'full' ? diagramTexts.textFull : diagramTexts.textDamaged });
}

/** Opens the gallery of diagrams, and does something with the one that is chosen there, and something more when it has gone. */
async function chooseDiagram(
  api: FrameApi,
  use: (type: number) => Promise<void>,
  onClosed?: () => void,
): Promise<void> {
  const module = await loadDialog(async () => {
    // Without its pictures, the gallery would stay empty.
    await api.kwe_loadSmartArtGallery();
    return import('./DiagramGallery.ts');
  });
  if (!module) return;
  const gallery = new module.DiagramGallery(api, (type) => loadPart(() => use(type)));
  if (onClosed) gallery.on('close', onClosed);
  gallery.show();
}
export const insertDiagram = (api: FrameApi): void => void chooseDiagram(api, (type) => api.kwe_insertSmartArt(type));
export function changeDiagramLayout(api: FrameApi): void {
  let showsAllTexts = true;
  let isClosed = false;
  const tell = (): void => {
    if (isClosed && !showsAllTexts) warning({ msg: diagramTexts.textHidden });
  };
  const use = async (type: number): Promise<void> => {
    showsAllTexts = await api.kwe_setSmartArtLayout(type);
    // Somebody may have closed the gallery while the layout was still on its way.
    tell();
  };
  void chooseDiagram(api, use, () => {
    isClosed = true;
    tell();
  });
}
