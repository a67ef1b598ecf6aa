import { c_oKweError } from '../../base/codes/editorNotices.ts';

/** What came of a text that somebody wrote for a part of a series. */
export class CParseResult<Parsed = unknown> {
  /** One of the error numbers; null as long as nobody has read the text. */
  error: number | null = null;
  private object: Parsed | null = null;

  static failed(error: number): CParseResult<never> {
    const result = new CParseResult<never>();
    result.setError(error);
    return result;
  }
  static of<Parsed>(object: Parsed): CParseResult<Parsed> {
    const result = new CParseResult<Parsed>();
    result.setError(c_oKweError.ID.No);
    result.setObject(object);
    return result;
  }

  setError(error: number): void {
    this.error = error;
  }
  getError(): number | null {
    return this.error;
  }
  setObject(object: Parsed): void {
    this.object = object;
  }
  getObject(): Parsed | null {
    return this.object;
  }
  isSuccessful(): boolean {
    return this.error === c_oKweError.ID.No;
  }
}
