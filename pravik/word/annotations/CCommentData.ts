import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { bool, given, list, long, type NestedRecord, nested, text } from '../../common/base/records/kinds.ts';
import { WordValue, wordRecord } from '../../common/base/records/wordRecord.ts';

/** Comment data as scripts and plug-ins exchange them. */
export interface SimpleComment {
  Text?: string;
  Time?: string;
  UserName?: string;
  UserId?: string;
  QuoteText?: string;
  Solved?: boolean;
  UserData?: string;
  Replies?: SimpleComment[];
}

/** Files take ids of comments below this. */
const durableIds = 0x7fff_ffff;

/** Answers are records of the same class. */
const replyClass = (): (new () => NestedRecord) => CCommentData;

/** What a comment says, or an answer to one. Times are milliseconds as text. */
export class CCommentData extends wordRecord(
  {
    m_sText: given(text, () => ''),
    /** Local time. */
    m_sTime: given(text, () => ''),
    /** The same moment in universal time. */
    m_sQVTime: given(text, () => ''),
    m_sUserId: given(text, () => ''),
    m_sUserName: given(text, () => ''),
    m_sInitials: given(text, () => ''),
    m_sProviderId: given(text, () => ''),
    /** The text that was commented. */
    m_sQuoteText: text,
    m_bSolved: given(bool, () => false),
    m_sUserData: given(text, () => ''),
    m_nDurableId: long,
    /** Of presentations: minutes, and an id of its own. */
    m_nTimeZoneBias: long,
    m_sGuid: given(text, () => ''),
    m_aReplies: given(list(nested(replyClass)), () => []),
  },
  WordValue,
) {
  declare m_aReplies: CCommentData[];

  Write_ToBinary2(writer: CMemory): void {
    this.Write_ToBinary(writer);
  }
  Read_FromBinary2(reader: FT_Stream2): void {
    this.Read_FromBinary(reader);
  }

  /** Other programs, and scripts, know each comment and each answer by a number. */
  takeDurableId(): void {
    this.m_nDurableId = 1 + Math.floor(Math.random() * (durableIds - 1));
  }

  Add_Reply(reply: CCommentData): void {
    this.m_aReplies.push(reply);
  }
  GetText(): string {
    return this.m_sText;
  }
  SetText(value: string): void {
    this.m_sText = value;
  }
  SetUserName(name: string): void {
    this.m_sUserName = name;
  }
  SetQuoteText(quote: string | null | undefined): void {
    this.m_sQuoteText = quote ?? undefined;
  }
  Set_QuoteText(quote: string | null | undefined): void {
    this.SetQuoteText(quote);
  }
  GetQuoteText(): string | undefined {
    return this.m_sQuoteText;
  }
  IsSolved(): boolean {
    return this.m_bSolved;
  }

  ConvertToSimpleObject(): Required<Omit<SimpleComment, 'UserId'>> {
    return {
      Text: this.m_sText,
      Time: this.m_sTime,
      UserName: this.m_sUserName,
      QuoteText: this.m_sQuoteText ?? '',
      Solved: this.m_bSolved,
      UserData: this.m_sUserData,
      Replies: this.m_aReplies.map((reply) => reply.ConvertToSimpleObject()),
    };
  }

  /** Takes what the object says; what it leaves out, or leaves empty, stays. */
  ReadFromSimpleObject(simple?: SimpleComment | null): void {
    if (!simple) return;
    if (simple.Text) this.m_sText = simple.Text;
    if (simple.Time) this.m_sTime = simple.Time;
    if (simple.UserName) this.m_sUserName = simple.UserName;
    if (simple.UserId) this.m_sUserId = simple.UserId;
    if (simple.Solved) this.m_bSolved = simple.Solved;
    if (simple.UserData) this.m_sUserData = simple.UserData;
    for (const one of simple.Replies ?? []) {
      const reply = new CCommentData();
      reply.ReadFromSimpleObject(one);
      this.Add_Reply(reply);
    }
  }
}
