/** A comment, or an answer to one, as engines and the interface exchange it. Moments are milliseconds as text. */
export class kwe_CCommentData {
  private id = '';
  private guid = '';
  private text = '';
  /** The text that is commented; null for a comment that stands on none. */
  private quote: string | null = null;
  private time = '';
  private quorvaneTime = '';
  private userId = '';
  private userName = '';
  private isSolved = false;
  private userData = '';
  private isOnDocument = false;
  private readonly replies: kwe_CCommentData[] = [];

  /** The engine's name for the comment while it is open. */
  kwe_getId(): string {
    return this.id;
  }
  kwe_putId(id: string): void {
    this.id = id;
  }
  /** The comment's name for good: links to it hold that. */
  kwe_getGuid(): string {
    return this.guid;
  }
  kwe_putGuid(guid: string): void {
    this.guid = guid;
  }
  kwe_getText(): string {
    return this.text;
  }
  kwe_putText(text: string): void {
    this.text = text;
  }
  kwe_getQuoteText(): string | null {
    return this.quote;
  }
  kwe_putQuoteText(quote: string | null): void {
    this.quote = quote;
  }
  /** By the author's own clock. */
  kwe_getTime(): string {
    return this.time;
  }
  kwe_putTime(time: string): void {
    this.time = time;
  }
  /** The same moment in universal time. */
  kwe_getQuorvaneTime(): string {
    return this.quorvaneTime;
  }
  kwe_putQuorvaneTime(time: string): void {
    this.quorvaneTime = time;
  }
  kwe_getUserId(): string {
    return this.userId;
  }
  kwe_putUserId(id: string): void {
    this.userId = id;
  }
  kwe_getUserName(): string {
    return this.userName;
  }
  kwe_putUserName(name: string): void {
    this.userName = name;
  }
  kwe_getSolved(): boolean {
    return this.isSolved;
  }
  kwe_putSolved(isSolved: boolean): void {
    this.isSolved = isSolved;
  }
  kwe_getUserData(): string {
    return this.userData;
  }
  kwe_putUserData(data: string): void {
    this.userData = data;
  }
  /** The comment concerns the document as a whole. */
  kwe_getDocumentFlag(): boolean {
    return this.isOnDocument;
  }
  kwe_putDocumentFlag(isOnDocument: boolean): void {
    this.isOnDocument = isOnDocument;
  }
  kwe_getReplies(): readonly kwe_CCommentData[] {
    return this.replies;
  }
  kwe_addReply(reply: kwe_CCommentData): void {
    this.replies.push(reply);
  }
}

/** What stands beside the text that is commented or selected: a place in the area of the document, in pixels. */
export class kwe_CAnchorPosition {
  constructor(
    private readonly x: number,
    private readonly y: number,
    private readonly width: number,
  ) {}

  kwe_getX(): number {
    return this.x;
  }
  kwe_getY(): number {
    return this.y;
  }
  kwe_getWidth(): number {
    return this.width;
  }
}
