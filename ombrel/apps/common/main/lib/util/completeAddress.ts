const localPath = /^(?:[a-z]:[\\/]|\\\\|\/(?!\/))./i;

/** A file of this computer or its network, by its path. */
const fileAddress = (path: string): string => {
  const slashed = path.replaceAll('\\', '/');
  const start = slashed.startsWith('//') ? 'file:' : slashed.startsWith('/') ? 'file://' : 'file:///';
  return start + encodeURI(slashed).replaceAll('#', '%23').replaceAll('?', '%3F');
};

/** The address as links keep it: people leave out how it begins. Empty when it is none. */
export function completeAddress(typed: string): string {
  const address = typed.trim();
  if (localPath.test(address)) return fileAddress(address);
  if (!address || /\s/.test(address)) return '';
  if (/^(https?|ftps?|mailto|tel|file):./i.test(address)) return address;
  if (/^[^@/:]+@[^@/:]+\.[^@/:]+$/.test(address)) return `mailto:${address}`;
  return /^[^/:.]+(\.[^/:.]+)+(:\d+)?([/?#].*)?$/.test(address) ? `http://${address}` : '';
}
