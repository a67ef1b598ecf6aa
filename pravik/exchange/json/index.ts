/*
 * Adds the named nodes to the writer and the reader, and puts both classes on the shared
 * KweJsonConverter namespace, whose type is widened to match. Importing the classes from here
 * brings those methods along, since the additions run when the module loads.
 */
import { addMethods } from '../../common/base/methods.ts';
import { KweJsonConverter } from '../../common/base/namespaces.ts';
import { type NamedReading, type NamedWriting, namedReading, namedWriting } from './namedNodes.ts';
import { ReaderFromJSON } from './ReaderFromJSON.ts';
import { WriterToJSON } from './WriterToJSON.ts';

declare module '../../common/base/namespaces.ts' {
  interface KweJsonConverter {
    WriterToJSON: typeof WriterToJSON & { readonly prototype: NamedWriting };
    ReaderFromJSON: typeof ReaderFromJSON & { readonly prototype: NamedReading };
    /** The reader that was made last. */
    ActiveReader?: ReaderFromJSON;
  }
}
addMethods(WriterToJSON, [namedWriting]);
addMethods(ReaderFromJSON, [namedReading]);
Object.assign(KweJsonConverter, { WriterToJSON, ReaderFromJSON });

export { ReaderFromJSON, WriterToJSON };
