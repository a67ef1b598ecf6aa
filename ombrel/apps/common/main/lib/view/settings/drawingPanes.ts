// The panels for drawings, which are the same in all editors.
import { c_oKweTypeSelectElement as kinds } from '#pravik/common/base/codes/editorNotices.ts';
import { addIcons } from '../../component/icons/sprite.ts';
import { objectPanes } from '../../controller/frameParts.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { openDrawingSettings } from '../advanced/openDrawingSettings.ts';
import { advancedTexts } from '../advanced/texts.ts';
import { diagramTexts, itemCommands } from '../diagrams/itemCommands.ts';
import { drawingActions } from '../drawing/drawingMenu.ts';
import { cropTexts, toggleCrop } from './cropMenu.ts';
import { paneTexts } from './texts.ts';

addIcons({
  'btn-diagram': {
    line: 'M7.5 2.5h5v4h-5zM2.5 13.5h5v4h-5zM12.5 13.5h5v4h-5z',
    accent: 'M10 6.5v3.5M5 13.5V10h10v3.5',
  },
});

objectPanes.add({
  id: 'shape',
  kind: kinds.Shape,
  icon: 'btn-insertshape',
  hint: () => paneTexts.textShape,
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
objectPanes.add({
  id: 'textart',
  kind: kinds.Shape,
  icon: 'btn-textart',
  hint: () => paneTexts.textTextArt,
  load: async () => new (await import('./TextArtSettings.ts')).TextArtSettings(),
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
  isFor: (api) => api.kwe_canChangeSmartArt(),
});

drawingActions.add({
  caption: () => diagramTexts.textDiagram,
  icon: 'btn-diagram',
  isOffered: (api) => api.kwe_canChangeSmartArt(),
  items: itemCommands.map(([command, caption]) => ({
    caption: () => diagramTexts[caption],
    run: (api) => api.kwe_changeSmartArt(command),
  })),
});
drawingActions.add({
  caption: () => cropTexts.textCrop,
  icon: 'btn-crop',
  isOffered: (api) => api.kwe_canEditCrop(),
  run: toggleCrop,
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
  run: () => NotificationCenter.trigger('settings:selected'),
});
