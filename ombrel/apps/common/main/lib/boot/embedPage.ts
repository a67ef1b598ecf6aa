// The first script of an embedded viewer's page.
import { keepSwipes } from '#pravik/common/view/touch/keepSwipes.ts';
import { browserOf, isRefused, isSupported, showErrorMask } from './browsers.ts';
import { watchLoading } from './loading.ts';
import { followPixelRatio } from './scaling.ts';
import { launchTheme } from './themes.ts';

launchTheme();
followPixelRatio();
watchLoading();
keepSwipes(document);
const { families, version } = browserOf(navigator.userAgent);
// An agent in which browserOf finds no family has version 0 and an empty set, so isSupported turns
// it down and the mask appears.
if (isRefused(navigator.userAgent) || !isSupported(families, version)) {
  // Any other editor type, or none, is called a document.
  const kind = document.body.dataset['editorType'] === 'presentation' ? 'Presentation' : 'Document';
  showErrorMask(`Quorvane ${kind}`);
}
