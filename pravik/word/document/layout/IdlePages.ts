/** How far the last column went, and how many in a row went no further. */
export class IdlePages {
  constructor(
    readonly Reached = '',
    readonly Count = 0,
  ) {}
}
