// What a page for a WOPI host needs to know of the host's file and of its answers.

/** What the host says of a file. */
export interface WopiFileInfo {
  BaseFileName?: string;
  BreadcrumbFolderName?: string;
  BreadcrumbFolderUrl?: string;
  CloseUrl?: string;
  ClosePostMessage?: boolean;
  FileNameMaxLength?: number;
  FileSharingPostMessage?: boolean;
  FileVersionPostMessage?: boolean;
  FileUrl?: string;
  PostMessageOrigin?: string;
  SupportsRename?: boolean;
  TemplateSource?: string;
  UserCanRename?: boolean;
  UserCanWrite?: boolean;
  UserFriendlyName?: string;
  UserId?: string;
  Version?: string;
  [field: string]: unknown;
}

export interface WopiUserAuth {
  wopiSrc?: string;
  access_token?: string;
  userSessionId?: string;
  /** The host's status for a file that it did not give. */
  errorStatus?: string | number;
}

/** An address at the host with the user's access. The token is any text, one with a `+` or a `&` too. */
export const wopiAddress = ({ wopiSrc, access_token = '' }: WopiUserAuth, path = ''): string =>
  `${wopiSrc}${path}?access_token=${encodeURIComponent(access_token)}`;

export function getWopiFileUrl(fileInfo: WopiFileInfo, userAuth?: WopiUserAuth): string | undefined {
  const { FileUrl, TemplateSource } = fileInfo;
  if (FileUrl || TemplateSource) return FileUrl || TemplateSource;
  return userAuth && wopiAddress(userAuth, '/contents');
}

export function getWopiFolder(fileInfo: WopiFileInfo, queryParams: { title?: string }): string | undefined {
  return fileInfo.BreadcrumbFolderName || queryParams.title?.split('/').at(-2) || undefined;
}

export const defaultError = 'Sorry, editor could not be loaded. Please contact your administrator.';

const statusTexts: Record<number, string | undefined> = {
  400: 'Bad Request - malformed or invalid request',
  401: 'Invalid access token',
  403: 'Access forbidden',
  404: 'Resource not found or user unauthorized',
  409: 'Conflict - lock mismatch or file version conflict',
  412: 'Precondition Failed - lock token mismatch',
  413: 'Payload Too Large - file size exceeds limits',
  500: 'Internal server error or invalid proof keys',
  501: 'Not Implemented - operation not supported',
  507: 'Insufficient Storage - not enough storage space',
};

export const wopiErrorText = (status: string | number): string =>
  statusTexts[Number.parseInt(String(status), 10)] ?? defaultError;

/** Why a file can only be read that nobody could lock, from the host's status and what it says beside it. */
export function lockRefusal(status: number | null, reason: string | null = ''): string {
  if (status !== 409)
    return `This file can only be read: ${status === null ? 'Failed to connect' : wopiErrorText(status)}`;
  const who = 'Somebody else is changing this file now. It can only be read.';
  return reason ? `${who} (${reason})` : who;
}

export const changedMeanwhile =
  'Somebody else has changed this file meanwhile. Download a copy of yours, then open the file again.';

/** The formats in which the viewer gives files back. */
const kept = /\.(docx|docm|xlsx|xlsm|pptx|pptm|pdf)$/i;

/** Why a file can only be read whose format nobody writes here. */
export function formatRefusal(name: string): string {
  if (kept.test(name)) return '';
  const ending = /\.[^.]+$/.exec(name)?.[0] ?? 'this format';
  return `This file can only be read here: it cannot be saved as ${ending}. Download a copy to change it.`;
}

/** Names travel in headers, which take few letters: the others stand in UTF-7. */
export function toUtf7(text: string): string {
  return text.replace(/\+|[^ -~]+/g, (letters) => {
    if (letters === '+') return '+-';
    const bytes = Array.from({ length: letters.length }, (_, index) => letters.charCodeAt(index)).flatMap((code) => [
      code >> 8,
      code & 255,
    ]);
    return `+${btoa(String.fromCharCode(...bytes)).replace(/=+$/, '')}-`;
  });
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Merges the source into the target, record by record; the source wins. */
export function mergeDeep<T>(target: T, source: unknown): T {
  if (!isRecord(target) || !isRecord(source)) return target;
  const fields: Record<string, unknown> = target;
  for (const [name, value] of Object.entries(source)) {
    // A field of this name would change the record's class.
    if (name === '__proto__') continue;
    if (!isRecord(value)) {
      fields[name] = value;
      continue;
    }
    if (!Object.hasOwn(fields, name) || !fields[name]) fields[name] = {};
    mergeDeep(fields[name], value);
  }
  return target;
}
