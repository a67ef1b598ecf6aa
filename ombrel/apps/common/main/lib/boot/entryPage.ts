// The common entry page: it goes on to the page of the right editor.
import { editorAddress, listenApiMsg } from './entry.ts';
import { launchTheme } from './themes.ts';

launchTheme();
const parameters = new URLSearchParams(location.search);
const kind = { isEmbedded: parameters.get('type') === 'embedded', postfix: parameters.get('postfix') ?? '' };
listenApiMsg((isform) => {
  const address = editorAddress(location.href, isform, kind);
  if (address) location.replace(address);
});
