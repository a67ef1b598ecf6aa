/**
 * The frame of a plug-in's page. It can't reach the editor, whose address it may share: then it has no address of its own
 * there. The page finds the plug-in's id in the name of its window.
 */
export function makePluginFrame(id: string, baseUrl: string, page: string, suffix = '', guid = ''): HTMLIFrameElement {
  const address = new URL(baseUrl + page + suffix, location.href);
  if (!/^https?:$/.test(address.protocol)) throw new Error(`No page of a plug-in: ${address.href}`);
  const frame = document.createElement('iframe');
  frame.id = id;
  frame.name = guid;
  frame.className = 'plugin-frame';
  const rights = ['allow-scripts', 'allow-forms', 'allow-popups'];
  if (address.origin !== location.origin) rights.push('allow-same-origin');
  frame.setAttribute('sandbox', rights.join(' '));
  frame.src = address.href;
  return frame;
}
