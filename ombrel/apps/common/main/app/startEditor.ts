import type { EditorFrame } from '../../../api/documents/DocEditor.ts';
import { addGalleries } from '../lib/collection/galleries.ts';
import { Macros } from '../lib/controller/Macros.ts';
import { PasteOptions } from '../lib/controller/PasteOptions.ts';
import { PeopleStart } from '../lib/controller/people/PeopleStart.ts';
import { PluginStart } from '../lib/controller/plugins/PluginStart.ts';
import { RightMenu } from '../lib/controller/RightMenu.ts';
import { startScaling } from '../lib/controller/Scaling.ts';
import { Themes } from '../lib/controller/Themes.ts';
import { answerTextQuestions } from '../lib/controller/textQuestions.ts';
import { Application } from '../lib/core/Application.ts';
import type { FrameApi } from '../lib/core/engine.ts';
import { Gateway } from '../lib/core/Gateway.ts';
import { localStorage } from '../lib/core/localStorage.ts';
import { ExternalUsers } from '../lib/util/ExternalUsers.ts';
import { Locale } from '../lib/util/Locale.ts';
import '../lib/component/index.ts';
import '../lib/controller/index.ts';
import { Host } from './controller/Host.ts';
import { LeftMenu } from './controller/LeftMenu.ts';
import { Main } from './controller/Main.ts';
import { Print } from './controller/Print.ts';
import { Protection } from './controller/Protection.ts';
import { Search } from './controller/Search.ts';
import { Viewport } from './controller/Viewport.ts';
import { ViewTab } from './controller/ViewTab.ts';
import { type EditorSetup, useSetup } from './setup.ts';
import { restoreMetricUnit } from './view/settings/unit.ts';

/**
 * Some browsers that go back to a page put into its first frame what that had at last, though it may be for another document
 * now. Waits until that is known, and answers whether another page comes in place of this one.
 */
async function givesWay(): Promise<boolean> {
  const decision = await (window.frameElement as EditorFrame | null)?.decision;
  // Servers may name the page itself otherwise.
  const placeOf = (address: string): string => new URL('.', address).href + new URL(address).search;
  if (!decision || placeOf(decision.address) === placeOf(location.href)) return false;
  location.replace(decision.address);
  return true;
}

/** Starts an editor: the frame that all editors share, and in it what the editor brings. */
export async function startEditor<Api extends FrameApi>(setup: EditorSetup<Api>): Promise<void> {
  window.applicationStarted();
  // It comes while the interface is built.
  void setup.loadEngine();
  if (await givesWay()) return;
  useSetup(setup);
  Gateway.init(window);
  localStorage.setId(setup.store);
  localStorage.setKeysFilter(setup.prefix);
  answerTextQuestions();
  startScaling();
  ExternalUsers.init();
  Themes.applySkin();
  Themes.followSystem();
  const localeFolders = ['../../common/main/locale/', ...setup.localeFolders];
  await Locale.load(
    new URLSearchParams(location.search).get('lang') ?? '',
    localeFolders.map((folder) => new URL(folder, location.href)),
  );
  Locale.markPage(document);

  restoreMetricUnit();

  const application = new Application(setup.application);
  const { toolbar: Toolbar, parts, controllers } = setup;
  Object.assign(application.Controllers, {
    ...{ Main, Viewport, Toolbar, Search, LeftMenu, RightMenu, Host, Print, Protection, PasteOptions, ViewTab, Macros },
    PluginStart,
    PeopleStart,
    ...parts,
    ...controllers,
  });
  addGalleries(application);
  application.shortcuts = setup.shortcuts;
  application.postLaunchScripts = [
    () => import('../lib/controller/ScreenReaderFocusManager.ts'),
    () => import('../lib/util/LanguageInfo.ts'),
    () => import('../lib/view/ShortcutsEditDialog.ts'),
  ];
  // Each finds the parts of those before it.
  application.start([
    'Common.Controllers.Shortcuts',
    'Toolbar',
    'Search',
    'LeftMenu',
    'RightMenu',
    ...Object.keys(parts),
    'Viewport',
    ...Object.keys(controllers),
    'Host',
    'Print',
    'Protection',
    'PasteOptions',
    'ViewTab',
    'Macros',
    'PluginStart',
    'PeopleStart',
    'Main',
  ]);
}
