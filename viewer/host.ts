import { errorText } from './errors.ts';
import { embedded, TAG } from './state.ts';

export interface MethodResult {
  result: unknown;
  transfer?: ArrayBuffer[];
}

export type Methods = Record<string, (params: Record<string, unknown>) => Promise<MethodResult>>;

/** The origin of the host's first accepted request; nobody else is answered after it. */
let hostOrigin: string | null = null;

/** Whether there is a host that may be given documents. */
export const hasHost = (): boolean => embedded && hostOrigin !== null;

/** The host's origin where messages can be sent to it by name. */
export function targetOrigin(): string {
  // The origin of a local file or of a closed-off frame has no such name. The page around this one cannot change while
  // this one lives, so that it is the host all the same.
  return hostOrigin === null || !/^https?:/.test(hostOrigin) ? '*' : hostOrigin;
}

/** Where the host's page lies; an empty text for one that has no address. */
export const hostAddress = (): string => hostOrigin ?? '';

function post(message: object, transfer: ArrayBuffer[] = []): void {
  window.parent.postMessage({ source: TAG, ...message }, { targetOrigin: targetOrigin(), transfer });
}

/** Hands on what a viewer of another version says to the host. */
export const postToHost = (message: object): void =>
  window.parent.postMessage(message, { targetOrigin: targetOrigin() });

export interface HostRequest {
  method?: unknown;
  params?: unknown;
  id?: unknown;
}

/** Takes the host's questions while another viewer has the open document. */
let other: ((request: HostRequest) => void) | null = null;
export function handQuestionsTo(take: typeof other): void {
  other = take;
}
/** These end that viewer. */
const ownMethods = ['open', 'close'];
const isForOther = ({ method }: HostRequest): boolean => other !== null && !ownMethods.includes(String(method));

/** Gives the host what it has asked for. */
export const answer = (id: unknown, result: unknown, transfer: ArrayBuffer[] = []): void =>
  post({ id, ok: true, result }, transfer);
/** Tells the host that a question has no answer any more. */
export const refuse = (id: unknown, error: string): void => post({ id, ok: false, error });

/** Sends the host an event. Before the host has spoken, any page may hear it: what holds a document must wait till then. */
export function emit(event: string, data: object, transfer: ArrayBuffer[] = []): void {
  if (embedded) post({ event, data }, transfer);
}

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null;

const isRequest = (data: unknown): data is HostRequest => isRecord(data) && data['target'] === TAG;

/** What a host switches on or off by a field of this name; undefined where it says nothing. */
export function switchOf(name: string, value: unknown): boolean | undefined {
  if (typeof value === 'boolean') return value;
  if (value !== undefined && value !== null) throw new Error(`${name} needs to be true or false`);
  return undefined;
}

async function run(methods: Methods, { method, params }: HostRequest): Promise<MethodResult> {
  if (typeof method !== 'string') throw new Error('a request needs the name of a method');
  const handler = Object.hasOwn(methods, method) ? methods[method] : undefined;
  if (!handler) throw new Error(`unknown method: ${method}`);
  return handler(isRecord(params) ? params : {});
}

/** Answers the host's requests. */
export function listen(methods: Methods): void {
  window.addEventListener('message', async ({ source, origin, data }: MessageEvent<unknown>) => {
    if (!embedded || source !== window.parent || !isRequest(data)) return;
    hostOrigin ??= origin;
    if (origin !== hostOrigin) return;
    const { id } = data;
    if (isForOther(data)) {
      other!(data);
      return;
    }
    try {
      const { result, transfer } = await run(methods, data);
      answer(id, result, transfer);
    } catch (error) {
      // The viewer that has the document by now does what this one could not finish.
      if (isForOther(data) && errorText(error) === 'superseded') other!(data);
      else refuse(id, errorText(error));
    }
  });
}
