import {
  changestype_ContentControl_Add,
  changestype_Document_Content,
  changestype_Document_Content_Add,
  changestype_Image_Properties,
  changestype_Paragraph_AddText,
  changestype_Paragraph_Content,
  changestype_Paragraph_Properties,
  changestype_Paragraph_TextProperties,
} from '../../common/base/codes/lockChecks.ts';
import { CollaborativeEditing, g_oIdCounter } from '../../common/base/globals.ts';
import { type CLock, c_oKweLockTypes } from '../../common/history/coediting/CLock.ts';

/** What a list's definition has for co-editing. */
export interface LockedList {
  readonly Id: string;
  readonly Lock: CLock;
}

/** Whoever makes a list holds it. */
export function holdNewList(list: LockedList): void {
  if (g_oIdCounter.m_bLoad || g_oIdCounter.m_bRead) return;
  list.Lock.Set_Type(c_oKweLockTypes.kLockTypeMine, false);
  CollaborativeEditing?.Add_Unlock2(list);
}

/** Changes of paragraphs ask whether a co-author holds their list. */
const ofParagraphs: readonly number[] = [
  changestype_Paragraph_Content,
  changestype_Paragraph_Properties,
  changestype_Paragraph_AddText,
  changestype_Paragraph_TextProperties,
  changestype_ContentControl_Add,
];
/** These can't be made while a list's label is selected. */
const ofContent: readonly number[] = [
  changestype_Document_Content,
  changestype_Document_Content_Add,
  changestype_Image_Properties,
];

export function checkListLock({ Id, Lock }: LockedList, changeType: number): void {
  if (ofParagraphs.includes(changeType)) Lock.Check(Id);
  else if (ofContent.includes(changeType)) CollaborativeEditing?.Add_CheckLock(true);
}
