// The panels for drawings, which are the same in all editors.
import { c_oKweTypeSelectElement as kinds } from '#pravik/common/base/codes/editorNotices.ts';
import { warning } from '../../component/messageBoxes.ts';
import { objectPanes } from '../../controller/frameParts.ts';
import type { FrameApi } from '../../core/engine.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { openDrawingSettings } from '../advanced/openDrawingSettings.ts';
import { advancedTexts } from '../advanced/texts.ts';
import { changeDiagramLayout, changeItems, itemCommands } from '../diagrams/itemCommands.ts';
import { diagramTexts } from '../diagrams/texts.ts';
import { type DrawingAction, drawingActions, offerInText } from '../drawing/drawingMenu.ts';
import { cropTexts, toggleCrop } from './cropMenu.ts';
import { pictureTexts, restorePictureSize } from './pictureActions.ts';
import { paneTexts } from './texts.ts';

objectPanes.add({
  id: 'shape',
  kind: kinds.Shape,
  icon: 'btn-insertshape',
  // A function, so the text is looked up when it is asked for and not while this module loads.
  hint: () => paneTexts.textShape,
  // The module of the panel is imported when load() is called, so registering the panel doesn't
  // pull in its code.
  load: async () => new (await import('./ShapeSettings.ts')).ShapeSettings(),
});
objectPanes.add({
  id: 'image',
  kind: kinds.Image,
  icon: 'btn-insertimage',
  hint: () => paneTexts.textPicture,
  load: async () => new (await import('./ImageSettings.ts')).ImageSettings(),
});
objectPanes.add({
  id: 'chart',
  kind: kinds.Chart,
  icon: 'btn-insertchart',
  hint: () => paneTexts.textChart,
  load: async () => new (await import('./ChartSettings.ts')).ChartSettings(),
});
// This has the same kind as the panel for shapes, so isFor has to tell when it fits.
objectPanes.add({
  id: 'textart',
  kind: kinds.Shape,
  icon: 'btn-textart',
  hint: () => paneTexts.textTextArt,
  isPart: true,
  load: async () => new (await import('./TextArtSettings.ts')).TextArtSettings(),
  // One selected drawing with text content is enough. The comparison with true turns a missing
  // controller into false.
  isFor: (api) =>
    api
      .getGraphicController()
      ?.getSelectedArray()
      .some((drawing) => drawing.getDocContent()) === true,
});

objectPanes.add({
  id: 'diagram',
  kind: kinds.Shape,
  icon: 'btn-diagram',
  hint: () => diagramTexts.textDiagram,
  load: async () => new (await import('../diagrams/DiagramSettings.ts')).DiagramSettings(),
  // Diagrams are shapes by their kind as well, so the api is asked whether the selection is one
  // that can be changed.
  isFor: (api) => api.kwe_canChangeSmartArt(),
});

/**
 * One picture among the selected drawings is enough, and without a controller there is none.
 */
const hasPicture = (api: FrameApi): boolean =>
  api.getGraphicController()?.getSelectedKinds().includes('image') === true;

const diagramAction: DrawingAction = {
  caption: () => diagramTexts.textDiagram,
  icon: 'btn-diagram',
  isOffered: (api) => api.kwe_canChangeSmartArt(),
  items: [
    { caption: () => diagramTexts.textLayout, run: changeDiagramLayout },
    ...itemCommands.map(([command, caption]) => ({
      caption: () => diagramTexts[caption],
      run: (api: FrameApi) => changeItems(api, command),
      // isOffered asks without a command whether the diagram can be changed at all. This asks
      // about a single command, so an entry can be impossible in a menu that is offered.
      isPossible: (api: FrameApi) => api.kwe_canChangeSmartArt(command),
    })),
  ],
};
drawingActions.add(diagramAction);
// Both places get the same object, so a change to the action shows in both.
offerInText(diagramAction);
drawingActions.add({
  caption: () => paneTexts.textLinkedData,
  icon: 'btn-insertchart',
  // Null alone means that there is no link, just as in updateLinkedChart().
  isOffered: (api) => api.kwe_getChartLink() !== null,
  run: () => NotificationCenter.trigger('data:externallinks'),
});
drawingActions.add({
  caption: () => paneTexts.textEditData,
  icon: 'btn-insertchart',
  isOffered: (api) => api.kwe_canEditChartData(),
  run: (api) => void api.kwe_editChartData(),
});
// The caption is the same as for the data of charts. The two entries differ in their tests and in
// what they open.
drawingActions.add({
  caption: () => paneTexts.textEditData,
  icon: 'btn-inserttable',
  isOffered: (api) => api.kwe_canEditOleTable(),
  run: (api) => void api.kwe_editOleTableInFrameEditor(),
});
// One entry serves to begin and to end: toggleCrop asks the controller whether cropping is under
// way.
drawingActions.add({
  caption: () => cropTexts.textCrop,
  icon: 'btn-crop',
  isOffered: (api) => api.kwe_canEditCrop(),
  run: toggleCrop,
});
drawingActions.add({
  caption: () => pictureTexts.textOriginalSize,
  isOffered: hasPicture,
  run: restorePictureSize,
});
drawingActions.add({
  caption: () => pictureTexts.textReplace,
  isOffered: hasPicture,
  run: (api) => api.ChangeImageFromFile(),
});
async function savePicture(api: FrameApi): Promise<void> {
  // A rejection becomes false, so both kinds of failure lead to the same warning, and the action
  // below can drop the promise.
  const isSaved = await api.kwe_saveDrawingAsPicture(paneTexts.textPicture).catch(() => false);
  if (!isSaved) warning({ msg: paneTexts.textNoPicture });
}
drawingActions.add({
  caption: () => paneTexts.textSaveAsPicture,
  icon: 'btn-download',
  isOffered: () => true,
  run: (api) => void savePicture(api),
});
drawingActions.add({
  caption: () => advancedTexts.textAdvanced,
  isOffered: () => true,
  run: (api) => void openDrawingSettings(api),
});
drawingActions.add({
  caption: () => paneTexts.textSettings,
  icon: 'btn-settings',
  isOffered: () => true,
  // The event carries no data, so a listener has to find out for itself what is selected.
  run: () => NotificationCenter.trigger('settings:selected'),
});
