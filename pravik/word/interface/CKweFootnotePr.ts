type Value = number | undefined;

/** How notes are numbered, and where they stand, as the interface sees it. What is absent stays as it is. */
export class CKweFootnotePr {
  Pos: Value;
  NumStart: Value;
  NumRestart: Value;
  NumFormat: Value;

  /** One of `c_oKweFootnotePos` or `c_oKweEndnotePos`. */
  get_Pos(): Value {
    return this.Pos;
  }
  put_Pos(place: Value): void {
    this.Pos = place;
  }
  get_NumStart(): Value {
    return this.NumStart;
  }
  put_NumStart(start: Value): void {
    this.NumStart = start;
  }
  /** One of the `section_footnote_Restart` codes. */
  get_NumRestart(): Value {
    return this.NumRestart;
  }
  put_NumRestart(restart: Value): void {
    this.NumRestart = restart;
  }
  /** One of `c_oKweNumberingFormat`. */
  get_NumFormat(): Value {
    return this.NumFormat;
  }
  put_NumFormat(format: Value): void {
    this.NumFormat = format;
  }
}
