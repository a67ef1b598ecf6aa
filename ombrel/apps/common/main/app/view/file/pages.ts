import { whenFree } from '#pravik/common/view/whenFree.ts';
import { Desktop } from '../../../lib/controller/Desktop.ts';
import { filePages } from '../../../lib/controller/frameParts.ts';
import { NotificationCenter } from '../../../lib/core/NotificationCenter.ts';
import { hasHelp } from '../../../lib/util/helpContents.ts';
import { setup } from '../../setup.ts';
import { LaterPanel } from './LaterPanel.ts';

// The pages of the file menu that every editor has. Each is loaded when it is opened first.

filePages.add({
  action: 'info',
  make: () =>
    new LaterPanel(
      'DocumentInfo',
      async () => new (await import('../../../../../documenteditor/main/app/view/file/DocumentInfo.ts')).DocumentInfo(),
    ),
});
filePages.add({
  action: 'about',
  make: () =>
    new LaterPanel('About', async () => {
      const { About } = await import('../../../lib/view/About.ts');
      return new About(setup.titleText());
    }),
});
filePages.add({
  action: 'protect',
  make: () =>
    new LaterPanel(
      'ProtectDoc',
      async () => new (await import('../../../../../documenteditor/main/app/view/file/ProtectDoc.ts')).ProtectDoc(),
    ),
});

/** An application of this computer knows what it has opened before. */
NotificationCenter.once('app:ready', () => {
  if (Desktop.recentFiles().length === 0) return;
  const load = async () => new (await import('../../../lib/view/RecentFiles.ts')).RecentFiles();
  filePages.add({ action: 'recent', make: () => new LaterPanel('RecentFiles', load) });
});

/** The help is there where its pages were put beside the editor. */
async function addHelp(): Promise<void> {
  if (!(await hasHelp())) return;
  const load = async () => new (await import('../../../lib/view/Help.ts')).Help();
  filePages.add({ action: 'help', make: () => new LaterPanel('Help', load) });
}
NotificationCenter.once('app:ready', () => whenFree(() => void addHelp()));
