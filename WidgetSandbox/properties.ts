/**
 * What a widget may set. Left out are the properties that reach beyond the widget's own box: names that the whole page
 * shares (anchors, view transitions), window dragging, snapping and chaining of the conversation's scrolling, page
 * layout in print; and depth, since widgets are flat. Of prefixed twins only those are here that some browser still
 * needs and that no further rule concerns: `-webkit-transform` would get around the rules for `transform`.
 */
const properties = `
  accent-color align-content align-items align-self alignment-baseline animation animation-composition
  animation-delay animation-direction animation-duration animation-fill-mode animation-iteration-count animation-name
  animation-play-state animation-range animation-range-end animation-range-start animation-timeline
  animation-timing-function aspect-ratio backdrop-filter background background-attachment background-blend-mode
  background-clip background-color background-image background-origin background-position background-position-x
  background-position-y background-repeat background-size baseline-shift block-size border border-block
  border-block-color border-block-end border-block-end-color border-block-end-width border-block-start
  border-block-start-color border-block-start-width border-block-style border-block-width border-bottom
  border-bottom-color border-bottom-left-radius border-bottom-right-radius border-bottom-width border-color
  border-end-end-radius border-end-start-radius border-image border-image-outset border-image-repeat
  border-image-slice border-image-source border-image-width border-inline border-inline-color border-inline-end
  border-inline-end-color border-inline-end-width border-inline-start border-inline-start-color
  border-inline-start-width border-inline-style border-inline-width border-left border-left-color border-left-width
  border-radius border-right border-right-color border-right-width border-shape border-spacing
  border-start-end-radius border-start-start-radius border-style border-top border-top-color border-top-left-radius
  border-top-right-radius border-top-width border-width bottom box-shadow caret caret-animation caret-color
  caret-shape clip clip-path color color-interpolation color-interpolation-filters color-rendering color-scheme
  column-count column-gap column-height column-rule column-rule-break column-rule-color column-rule-inset
  column-rule-inset-cap column-rule-inset-cap-end column-rule-inset-cap-start column-rule-inset-end
  column-rule-inset-junction column-rule-inset-junction-end column-rule-inset-junction-start column-rule-inset-start
  column-rule-style column-rule-visibility-items column-rule-width column-width column-wrap columns contain
  contain-intrinsic-block-size contain-intrinsic-height contain-intrinsic-inline-size contain-intrinsic-size
  contain-intrinsic-width container container-name container-type content corner-block-end-shape
  corner-block-start-shape corner-bottom-left-shape corner-bottom-right-shape corner-bottom-shape
  corner-end-end-shape corner-end-start-shape corner-inline-end-shape corner-inline-start-shape corner-left-shape
  corner-right-shape corner-shape corner-start-end-shape corner-start-start-shape corner-top-left-shape
  corner-top-right-shape corner-top-shape counter-increment counter-reset counter-set cx cy d display
  dynamic-range-limit fill fill-opacity filter flex flex-basis flex-flow flex-grow flex-line-count flex-shrink flex-wrap
  flood-color flood-opacity font font-family font-feature-settings font-language-override font-palette font-size
  font-size-adjust font-stretch font-style font-synthesis font-variant font-variant-alternates
  font-variant-east-asian font-variant-ligatures font-variant-numeric font-variation-settings font-weight font-width
  gap grid grid-area grid-auto-columns grid-auto-flow grid-auto-rows grid-column grid-column-end grid-column-gap
  grid-column-start grid-gap grid-row grid-row-end grid-row-gap grid-row-start grid-template grid-template-areas
  grid-template-columns grid-template-rows hanging-punctuation height hyphenate-character hyphenate-limit-chars
  hyphenate-limit-lines hyphenate-limit-zone image-orientation initial-letter inline-size inset inset-block
  inset-block-end inset-block-start inset-inline inset-inline-end inset-inline-start justify-content justify-items
  justify-self left letter-spacing lighting-color line-clamp line-height list-style list-style-image list-style-type
  margin margin-block margin-block-end margin-block-start margin-bottom margin-inline margin-inline-end
  margin-inline-start margin-left margin-right margin-top margin-trim marker marker-end marker-mid marker-start mask
  mask-border mask-border-outset mask-border-repeat mask-border-slice mask-border-source mask-border-width mask-clip
  mask-composite mask-image mask-mode mask-origin mask-position mask-repeat mask-size math-depth max-block-size
  max-height max-inline-size max-width min-block-size min-height min-inline-size min-width object-position
  object-view-box offset offset-anchor offset-distance offset-path offset-position offset-rotate opacity order
  orphans outline outline-color outline-offset outline-width overflow overflow-block overflow-clip-margin
  overflow-inline overflow-x overflow-y padding padding-block padding-block-end padding-block-start padding-bottom
  padding-inline padding-inline-end padding-inline-start padding-left padding-right padding-top paint-order
  place-content place-items place-self position quotes r reading-order right rotate row-gap row-rule row-rule-break
  row-rule-color row-rule-inset row-rule-inset-cap row-rule-inset-cap-end row-rule-inset-cap-start row-rule-inset-end
  row-rule-inset-junction row-rule-inset-junction-end row-rule-inset-junction-start row-rule-inset-start
  row-rule-style row-rule-visibility-items row-rule-width ruby-overhang ruby-position rule rule-break rule-color
  rule-inset rule-inset-cap rule-inset-end rule-inset-junction rule-inset-start rule-overlap rule-style
  rule-visibility-items rule-width rx ry scale scroll-margin scroll-margin-block scroll-margin-block-end
  scroll-margin-block-start scroll-margin-bottom scroll-margin-inline scroll-margin-inline-end
  scroll-margin-inline-start scroll-margin-left scroll-margin-right scroll-margin-top scroll-padding
  scroll-padding-block scroll-padding-block-end scroll-padding-block-start scroll-padding-bottom
  scroll-padding-inline scroll-padding-inline-end scroll-padding-inline-start scroll-padding-left
  scroll-padding-right scroll-padding-top scroll-timeline scroll-timeline-axis scroll-timeline-name scrollbar-color
  scrollbar-gutter shape-image-threshold shape-margin shape-outside stop-color stop-opacity stroke stroke-dasharray
  stroke-dashoffset stroke-miterlimit stroke-opacity stroke-width tab-size text-align text-autospace text-box
  text-box-edge text-combine-upright text-decoration text-decoration-color text-decoration-inset text-decoration-line
  text-decoration-thickness text-emphasis text-emphasis-color text-emphasis-position text-emphasis-style text-fit
  text-indent text-overflow text-shadow text-size-adjust text-spacing-trim text-transform text-underline-offset
  text-underline-position text-wrap timeline-scope top touch-action transform transform-origin transition
  transition-behavior transition-delay transition-duration transition-property transition-timing-function translate
  vertical-align view-timeline view-timeline-axis view-timeline-inset view-timeline-name white-space widows width
  will-change word-spacing x y z-index zoom -moz-text-size-adjust -webkit-backdrop-filter -webkit-box-align
  -webkit-box-flex -webkit-box-ordinal-group -webkit-box-pack -webkit-box-reflect -webkit-clip-path
  -webkit-initial-letter -webkit-line-clamp -webkit-mask -webkit-mask-box-image -webkit-mask-clip
  -webkit-mask-composite -webkit-mask-image -webkit-mask-origin -webkit-mask-position -webkit-mask-repeat
  -webkit-mask-size -webkit-tap-highlight-color -webkit-text-decoration -webkit-text-emphasis -webkit-text-fill-color
  -webkit-text-size-adjust -webkit-text-stroke -webkit-text-stroke-color -webkit-text-stroke-width
`;

/** Properties that take one keyword, and which; a list too long for its line goes on in the next. */
const keywordProperties = `
  all: inherit initial unset revert revert-layer revert-rule
  -webkit-appearance -moz-appearance appearance: none auto base base-select button checkbox listbox menulist
    menulist-button meter progress-bar radio searchfield textarea textfield
  backface-visibility: visible hidden
  baseline-source: auto first last
  border-block-end-style border-block-start-style border-bottom-style border-inline-end-style
    border-inline-start-style border-left-style border-right-style border-top-style: none hidden dotted dashed solid
    double groove ridge inset outset
  border-collapse: separate collapse
  -webkit-box-decoration-break box-decoration-break: slice clone
  -webkit-box-direction: normal reverse
  -webkit-box-orient: horizontal vertical inline-axis block-axis
  box-sizing: content-box border-box
  break-after break-before: auto avoid always all avoid-page page left right recto verso avoid-column column
    avoid-region region
  break-inside: auto avoid avoid-page avoid-column avoid-region
  caption-side: top bottom
  clear: none left right both inline-start inline-end
  clip-rule fill-rule: nonzero evenodd
  column-fill: auto balance balance-all
  column-span: none all
  content-visibility: visible auto hidden
  cursor: auto default pointer context-menu help progress wait cell crosshair text vertical-text alias copy move
    no-drop not-allowed grab grabbing all-scroll col-resize row-resize n-resize e-resize s-resize w-resize ne-resize
    nw-resize se-resize sw-resize ew-resize ns-resize nesw-resize nwse-resize zoom-in zoom-out
  direction: ltr rtl
  dominant-baseline: auto alphabetic central hanging ideographic mathematical middle text-bottom text-top
  empty-cells: show hide
  field-sizing: fixed content
  flex-direction: row row-reverse column column-reverse
  float: none left right inline-start inline-end
  font-kerning: auto normal none
  font-optical-sizing font-synthesis-position font-synthesis-small-caps font-synthesis-weight: auto none
  font-synthesis-style: auto none oblique-only
  font-variant-caps: normal small-caps all-small-caps petite-caps all-petite-caps unicase titling-caps
  font-variant-emoji: normal text emoji unicode
  font-variant-position: normal sub super
  forced-color-adjust: auto none preserve-parent-color
  -webkit-font-smoothing: auto none antialiased subpixel-antialiased
  -webkit-hyphens hyphens: none manual auto
  image-rendering: auto smooth high-quality pixelated crisp-edges optimizespeed optimizequality
    -webkit-optimize-contrast
  interactivity: auto inert
  interpolate-size: numeric-only allow-keywords
  isolation: auto isolate
  line-break: auto loose normal strict anywhere
  list-style-position: inside outside
  mask-type: luminance alpha
  math-shift: normal compact
  math-style: normal compact
  mix-blend-mode: normal darken multiply color-burn lighten screen color-dodge overlay soft-light hard-light
    difference exclusion hue saturation color luminosity plus-lighter plus-darker
  -moz-osx-font-smoothing: auto grayscale
  object-fit: fill contain cover none scale-down
  outline-style: auto none dotted dashed solid double groove ridge inset outset
  overflow-anchor: auto none
  overflow-wrap word-wrap: normal break-word anywhere
  page-break-after page-break-before: auto always avoid left right
  page-break-inside: auto avoid
  pointer-events: auto none all fill stroke painted visible visiblefill visiblepainted visiblestroke bounding-box
  -webkit-print-color-adjust print-color-adjust: economy exact
  reading-flow: normal source-order flex-visual flex-flow grid-rows grid-columns grid-order
  resize: none both horizontal vertical block inline
  ruby-align: start center space-between space-around
  scroll-behavior: auto smooth
  scrollbar-width: auto thin none
  shape-rendering: auto optimizespeed crispedges geometricprecision
  stroke-linecap: butt round square
  stroke-linejoin: miter round bevel
  table-layout: auto fixed
  text-align-last: auto start end left right center justify match-parent
  text-anchor: start middle end
  text-box-trim: none trim-start trim-end trim-both
  text-decoration-skip-ink: auto none all
  text-decoration-style: solid double dotted dashed wavy
  text-justify: auto none inter-word inter-character distribute
  text-orientation: mixed upright sideways
  text-rendering: auto optimizespeed optimizelegibility geometricprecision
  text-wrap-mode: wrap nowrap
  text-wrap-style: auto balance stable pretty avoid-orphans
  transform-box: content-box border-box fill-box stroke-box view-box
  unicode-bidi: normal embed isolate bidi-override isolate-override plaintext
  -webkit-user-drag: auto none element
  -webkit-user-select -moz-user-select user-select: auto text none contain all
  -webkit-text-security: none disc circle square
  -webkit-touch-callout: default none
  vector-effect: none non-scaling-stroke non-scaling-size non-rotation
  visibility: visible hidden collapse
  white-space-collapse: collapse discard preserve preserve-breaks preserve-spaces break-spaces
  word-break: normal break-all keep-all auto-phrase break-word
  writing-mode: horizontal-tb vertical-rl vertical-lr sideways-rl sideways-lr
`;

/**
 * Maps each property name to the set of keywords it takes, built once when the module loads. A
 * line break followed by four blanks marks a continuation and is closed up first, so the three
 * lines of the border styles become one row; a new row has to keep its indent of two. Trimming
 * then removes the outer line breaks, because an empty row would have no keywords and `wordsOf`
 * would throw. `isAllowedDeclaration` compares with lower-case words, so keywords are written that
 * way here, as in `optimizespeed`.
 */
export const keywordOnly = new Map<string, ReadonlySet<string>>(
  keywordProperties
    .replace(/\n {4}/g, ' ')
    .trim()
    .split('\n')
    .flatMap((line) => {
      // `clip-rule fill-rule: nonzero evenodd` splits into the names and ` nonzero evenodd`, whose
      // leading blank `wordsOf` removes. The cast is a promise that nothing checks at run time: a
      // row without a colon leaves `keywords` undefined and makes the import of this module fail,
      // and whatever follows a second colon is silently dropped. Names may run over several lines
      // too, as long as the colon comes after the last of them.
      const [names, keywords] = line.split(':') as [string, string];
      // All names of a row get the same keywords, so `-webkit-hyphens hyphens: none manual auto`
      // gives two entries of three words. `flatMap` removes just one level of nesting: the lists
      // of the rows merge into one, while the pairs of name and set stay whole, as the `Map`
      // constructor needs them. If a name stood in two rows, the later row would replace the
      // earlier one, not add to it.
      return wordsOf(names).map((name) => [name, new Set(wordsOf(keywords))] as const);
    }),
);

/**
 * A property needs to stand in one of the two lists. In `properties` its value is free apart from
 * the general tests and any rule for its name; in `keywordProperties` it is tied to the words of
 * its row as well. A name in both would still be tied, since `isAllowedDeclaration` looks it up in
 * `keywordOnly` separately. This line must follow `keywordOnly`, which it reads at load time,
 * whereas `wordsOf` can stand below because function declarations are hoisted.
 */
const known = new Set([...wordsOf(properties), ...keywordOnly.keys()]);

/** A custom property may have any name that needs no escapes. */
export function isKnownProperty(name: string): boolean {
  return known.has(name) || /^--[\w\u0080-\uffff-]+$/.test(name);
}

/**
 * Splits at any run of white space, line breaks included, so the lists above can be wrapped and
 * indented freely. Order and duplicates are kept here; the sets built from the result drop the
 * duplicates.
 */
function wordsOf(text: string): string[] {
  // Without the trim, the line break at the start of a list would yield an empty first word. In
  // `known` that would make the empty name a property, and `:red` would then be accepted; in a
  // keyword set it would be a stray entry. Text that is blank throughout still gives one empty
  // word, not an empty array, so a row needs at least one keyword after its colon.
  return text.trim().split(/\s+/);
}
