/** What a server of documents says to whoever has one open: news of the file, or of the person. */
interface ServerNews {
  type?: unknown;
  url?: unknown;
  title?: unknown;
  id?: unknown;
  name?: unknown;
}

const isPage = (url: unknown): url is string => typeof url === 'string' && /^(?:https?|blob):/i.test(url);

/**
 * The event that tells of a message, with its arguments: the address of a file to print, another title of the document, a
 * newer version of its file, and another name of a person. Null for all other messages.
 */
export function newsOf(message: unknown): [event: string, ...args: unknown[]] | null {
  const { type, url, title, id, name } = (message ?? {}) as ServerNews;
  if (type === 'print' && isPage(url)) return ['kwe_onPrintUrl', url];
  if (type === 'meta' && typeof title === 'string' && title) return ['kwe_onMeta', { title }];
  if (type === 'outdated') return ['kwe_onDocumentUpdateVersion'];
  if (type === 'rename' && typeof id === 'string' && typeof name === 'string')
    return ['kwe_onConnectionStateChanged', { kwe_getIdOriginal: () => id, kwe_getUserName: () => name }];
  return null;
}
