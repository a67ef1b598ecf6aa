import { filePages } from '../../../../../common/main/lib/controller/frameParts.ts';
import { setup } from '../../setup.ts';
import { LaterPanel } from './LaterPanel.ts';

// The pages of the file menu that every editor has. Each is loaded when it is opened first.

filePages.add({
  action: 'info',
  make: () => new LaterPanel('DocumentInfo', async () => new (await import('./DocumentInfo.ts')).DocumentInfo()),
});
filePages.add({
  action: 'help',
  make: () =>
    new LaterPanel('Help', async () => new (await import('../../../../../common/main/lib/view/Help.ts')).Help()),
});
filePages.add({
  action: 'about',
  make: () =>
    new LaterPanel('About', async () => {
      const { About } = await import('../../../../../common/main/lib/view/About.ts');
      return new About(setup.titleText());
    }),
});
filePages.add({
  action: 'protect',
  make: () => new LaterPanel('ProtectDoc', async () => new (await import('./ProtectDoc.ts')).ProtectDoc()),
});
