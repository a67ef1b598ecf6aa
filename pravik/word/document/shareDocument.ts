import type { SharedChanges } from '../../common/api/Sharing.ts';
import { History } from '../../common/base/globals.ts';
import type { CHistory } from '../../common/history/CHistory.ts';
import { CCollaborativeEditing } from '../../common/history/coediting/CollaborativeEditing.ts';
import type { EditorMessage } from '../../common/history/coediting/sessionMessages.ts';
import type { CDocument } from './CDocument.ts';

/** From now on others change the document, too. */
export const shareDocument = (document: CDocument, tell: (message: EditorMessage) => void): SharedChanges =>
  new CCollaborativeEditing(History as CHistory, document, tell);
