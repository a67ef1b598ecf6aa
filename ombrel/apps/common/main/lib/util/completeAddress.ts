const localPath = /^(?:[a-z]:[\\/]|\\\\|\/(?!\/))./i;
/** A file beside the document: no domain on the web ends like one. What has a dot before a slash begins with a domain. */
const nearbyFile =
  /^(?:(?:\.{1,2}|[^/\\.:@?#]+)[/\\])*[^/\\:@?]+\.(?:doc[mx]?|xls[mx]?|ppt[mx]?|ppsx?|od[tsp]|rtf|txt|csv|pdf|png|jpe?g|mp[34])$/i;

/** A file of this computer or its network, by its path. */
const fileAddress = (path: string): string => {
  const slashed = path.replaceAll('\\', '/');
  const start = slashed.startsWith('//') ? 'file:' : slashed.startsWith('/') ? 'file://' : 'file:///';
  return start + encodeURI(slashed).replaceAll('#', '%23').replaceAll('?', '%3F');
};

/** People also change a link that is there, whose spaces are written as codes already. */
const nearbyAddress = (path: string): string =>
  encodeURI(path.replaceAll('\\', '/'))
    .replace(/%25(?=[\da-f]{2})/gi, '%')
    .replaceAll('#', '%23');

/** The address as links keep it: people leave out how it begins. Empty when it is none. */
export function completeAddress(typed: string): string {
  const address = typed.trim();
  if (localPath.test(address)) return fileAddress(address);
  if (nearbyFile.test(address)) return nearbyAddress(address);
  if (!address || /\s/.test(address)) return '';
  if (/^(https?|ftps?|mailto|tel|file):./i.test(address)) return address;
  if (/^[^@/:]+@[^@/:]+\.[^@/:]+$/.test(address)) return `mailto:${address}`;
  return /^[^/:.]+(\.[^/:.]+)+(:\d+)?([/?#].*)?$/.test(address) ? `http://${address}` : '';
}
