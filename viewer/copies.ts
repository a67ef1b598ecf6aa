import { answerOf, changeStores, withStores } from './deviceStore.ts';
import { hasSecrets, open } from './state.ts';

// What editors have copied last, for those in all our windows: the HTML on the clipboard has no more than its name. Phones end
// a page before the next document is opened: so it is on the device, too, for as long as somebody may still want to paste it.

interface KeptCopy {
  readonly id: string;
  readonly name: string;
  readonly data: string;
  readonly time: number;
}

const id = 'last copy';
const longest = 24 * 3_600_000;

let last: KeptCopy | null = null;

/** Pages that browsers had stopped for a while have missed what others copied: theirs must not take its place. */
function take(copy: KeptCopy): void {
  if (!last || copy.time > last.time) last = copy;
}

const others = new BroadcastChannel('copies');
others.onmessage = ({ data }: MessageEvent<KeptCopy | null>) => {
  if (data) take(data);
  else if (last) others.postMessage(last);
};
// Pages that were here before have it.
others.postMessage(null);

async function findKept(): Promise<void> {
  const kept = await withStores(async (documents) => {
    const found = (await answerOf(documents.get(id))) as KeptCopy | undefined;
    if (!found || Date.now() - found.time < longest) return found;
    documents.delete(id);
    return undefined;
  });
  if (kept) take(kept);
}
void findKept();

/** What was copied in a document with a password lasts as long as there is a page that has it. */
export const clearKeptCopy = (): void => void changeStores((documents) => [documents.delete(id)]);

/** Keeps the data of a copy until the next one, and answers the name. */
export function keepCopy(data: string): string {
  const copy: KeptCopy = { id, name: crypto.randomUUID(), data, time: Date.now() };
  last = copy;
  others.postMessage(copy);
  if (open.doc && hasSecrets(open.doc)) clearKeptCopy();
  else void changeStores((documents) => [documents.put(copy)]);
  return copy.name;
}

export const findCopy = (name: string): string | undefined => (last?.name === name ? last.data : undefined);
