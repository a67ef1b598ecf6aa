import { byte, long } from '../../base/records/kinds.ts';
import { formatRecord } from '../base/formatRecord.ts';

/** How the segments of a line meet: a `LineJoinType`, and for a miter how far its tip may reach. */
export class LineJoin extends formatRecord({ type: byte, limit: long }) {
  constructor(type?: number) {
    super();
    this.type = type;
  }
}

/** What stands at an end of a line: a `LineEndType`, and its width and length as `LineEndSize`. */
export class EndArrow extends formatRecord({ type: byte, w: byte, len: byte }) {}
