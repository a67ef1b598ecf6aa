import { errorText } from './errors.ts';
import { log } from './state.ts';

// What is kept on the device until somebody has it: documents, and what others in a session have not got.

export const answerOf = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result));
    request.addEventListener('error', () => reject(request.error));
  });

/** Settles once everything is on the device, or nothing of it. */
const endOf = (transaction: IDBTransaction): Promise<void> =>
  new Promise((resolve, reject) => {
    transaction.addEventListener('complete', () => resolve());
    transaction.addEventListener('abort', () => reject(transaction.error));
  });

let database: Promise<IDBDatabase> | undefined;
function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open('tembrel', 1);
  request.addEventListener('upgradeneeded', () => {
    const documents = request.result.createObjectStore('documents', { keyPath: 'id' });
    documents.createIndex('file', 'file');
    documents.createIndex('time', 'time');
    request.result.createObjectStore('pictures');
  });
  return answerOf(request);
}
/** Phones end the connection of a page that was out of sight: then it is made anew. */
async function openStores(): Promise<IDBTransaction> {
  const begin = async (): Promise<IDBTransaction> => {
    database ??= openDatabase();
    return (await database).transaction(['documents', 'pictures'], 'readwrite');
  };
  try {
    return await begin();
  } catch {
    database = undefined;
    return begin();
  }
}
/** What people hear where nothing can be kept. */
export const warnings = {
  full: 'This device has no room left to keep what you do until it is saved. Please save it often.',
  closed: 'What you do is not kept on this device until it is saved. Please save it often.',
};
/** Why what was to be kept last was not. */
export let obstacle: keyof typeof warnings | null = null;
/** Works with what is kept. Some browsers keep nothing for a page in a frame: then there is nothing. */
export async function withStores<T>(
  work: (documents: IDBObjectStore, pictures: IDBObjectStore) => Promise<T>,
): Promise<T | null> {
  let stores: IDBTransaction | undefined;
  obstacle = null;
  try {
    stores = await openStores();
    const result = work(stores.objectStore('documents'), stores.objectStore('pictures'));
    return (await Promise.all([result, endOf(stores)]))[0];
  } catch (error) {
    log(`unsaved work is not kept on this device: ${errorText(error)}`);
    if (!stores) obstacle = 'closed';
    else if (stores.error?.name === 'QuotaExceededError') obstacle = 'full';
    return null;
  }
}

/** Makes the connection before there is anything to keep: a page that ends has no time for that. */
export const connectStores = (): Promise<unknown> => withStores(async () => undefined);

/** Puts and deletes, without a look at what is there. All is given away at once: a page that ends hears no answers. */
export const changeStores = (
  change: (documents: IDBObjectStore, pictures: IDBObjectStore) => readonly (IDBRequest | false | undefined)[],
): Promise<readonly unknown[] | null> =>
  withStores((documents, pictures) => {
    const answers = change(documents, pictures).map((request) => request && answerOf(request));
    documents.transaction.commit();
    return Promise.all(answers);
  });
