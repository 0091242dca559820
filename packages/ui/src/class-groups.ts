import type { createTailwindMerge } from 'tailwind-merge';

// Which classes set the same, for `cn`. The library's own table of everything there is takes a window several
// milliseconds of its start. This one holds what components use: `cn.test.ts` names a class that it lacks.

type Config = ReturnType<Parameters<typeof createTailwindMerge>[0]>;

const words = (text: string) => text.split(' ');
const isAnything = () => true;
/** The house's colours, and what stands in brackets or parentheses. */
const isColor = (value: string) =>
  /^(?:[[(]|(?:transparent|current|inherit|black|white|background|foreground|muted|accent|info|success|destructive|border|ring|card|navigator|input|popover)\b)/.test(
    value,
  );
const isImage = (value: string) => /^\[(?:image:|url\(|[a-z-]+-gradient\()/.test(value);
/** The width of a line or the size of a text, where the same beginning may stand before a colour. */
const isSize = (value: string) => /^(?:[\d.]+$|[[(](?:length:|[\d.]+[a-z%]+[\])]$|calc\())/.test(value);

/** Each of them sets one thing, whatever follows its name. */
const SINGLE = words(
  [
    'p px py pt pr pb pl ps pe m mx my mt mr mb ml ms me space-x space-y gap gap-x gap-y',
    'size w h min-w min-h max-w max-h aspect columns basis grow shrink order z float clear box',
    'inset inset-x inset-y top right bottom left start end inset-s inset-e inset-ring inset-shadow',
    'overflow overflow-x overflow-y overscroll overscroll-x overscroll-y',
    'scroll-m scroll-mx scroll-my scroll-mt scroll-mr scroll-mb scroll-ml',
    'scroll-p scroll-px scroll-py scroll-pt scroll-pr scroll-pb scroll-pl',
    'grid-cols grid-rows grid-flow auto-cols auto-rows col col-start col-end row row-start row-end',
    'justify justify-items justify-self items self content place-content place-items place-self align',
    'leading tracking line-clamp whitespace wrap hyphens indent underline-offset text-shadow font-stretch',
    'break break-before break-after break-inside list-image',
    'rounded rounded-t rounded-r rounded-b rounded-l rounded-s rounded-e rounded-tl rounded-tr rounded-br rounded-bl',
    'rounded-ss rounded-se rounded-ee rounded-es border-spacing border-spacing-x border-spacing-y ring-offset',
    'bg-clip bg-origin bg-blend mix-blend opacity blur backdrop-blur brightness contrast grayscale saturate',
    'backdrop-saturate fill accent caret outline-offset',
    'transition duration delay ease animate transform origin perspective translate translate-x translate-y',
    'translate-z rotate rotate-x rotate-y rotate-z scale scale-x scale-y scale-z skew skew-x skew-y',
    'cursor select pointer-events touch resize appearance field-sizing will-change scheme',
  ].join(' '),
);

/** What a class sets beside its own: it takes those before it away too. */
const COVERED = {
  p: 'px py pt pr pb pl ps pe',
  px: 'pr pl ps pe',
  py: 'pt pb',
  m: 'mx my mt mr mb ml ms me',
  mx: 'mr ml ms me',
  my: 'mt mb',
  gap: 'gap-x gap-y',
  size: 'w h',
  inset: 'inset-x inset-y top right bottom left start end',
  'inset-x': 'right left start end',
  'inset-y': 'top bottom',
  overflow: 'overflow-x overflow-y',
  overscroll: 'overscroll-x overscroll-y',
  'scroll-m': 'scroll-mx scroll-my scroll-mt scroll-mr scroll-mb scroll-ml',
  'scroll-mx': 'scroll-mr scroll-ml',
  'scroll-my': 'scroll-mt scroll-mb',
  'scroll-p': 'scroll-px scroll-py scroll-pt scroll-pr scroll-pb scroll-pl',
  'scroll-px': 'scroll-pr scroll-pl',
  'scroll-py': 'scroll-pt scroll-pb',
  flex: 'basis grow shrink',
  'place-content': 'content justify',
  'place-items': 'items justify-items',
  'place-self': 'self justify-self',
  'font-size': 'leading',
  'line-clamp': 'display overflow',
  truncate: 'text-overflow overflow overflow-x overflow-y whitespace',
  rounded:
    'rounded-t rounded-r rounded-b rounded-l rounded-s rounded-e rounded-tl rounded-tr rounded-br rounded-bl',
  'rounded-t': 'rounded-tl rounded-tr',
  'rounded-r': 'rounded-tr rounded-br',
  'rounded-b': 'rounded-br rounded-bl',
  'rounded-l': 'rounded-tl rounded-bl',
  'border-width': 'border-x border-y border-t border-r border-b border-l',
  'border-x': 'border-r border-l',
  'border-y': 'border-t border-b',
  translate: 'translate-x translate-y',
  'sr-only':
    'position size w h p px py pt pr pb pl ps pe m mx my mt mr mb ml ms me overflow overflow-x overflow-y whitespace',
};

export const classGroups = (): Config => ({
  cacheSize: 500,
  theme: {},
  classGroups: {
    ...Object.fromEntries(SINGLE.map((name) => [name, [{ [name]: ['', isAnything] }]])),
    display: words(
      'block inline-block inline flex inline-flex table flow-root grid inline-grid contents hidden',
    ),
    position: words('static fixed absolute relative sticky'),
    'container-type': [{ '@container': ['', isAnything] }],
    visibility: words('visible invisible collapse'),
    isolation: words('isolate isolation-auto'),
    truncate: ['truncate'],
    'sr-only': ['sr-only'],
    'flex-direction': [{ flex: words('row row-reverse col col-reverse') }],
    'flex-wrap': [{ flex: words('wrap wrap-reverse nowrap') }],
    flex: [{ flex: [isAnything] }],

    'text-align': [{ text: words('left center right justify start end') }],
    'text-wrap': [{ text: words('wrap nowrap balance pretty') }],
    'font-size': [{ text: [...words('xs sm base lg xl 2xl 3xl 4xl 5xl 6xl 7xl 8xl 9xl'), isSize] }],
    'text-overflow': words('text-ellipsis text-clip'),
    'text-color': [{ text: [isColor] }],
    'font-weight': [{ font: words('thin extralight light normal medium semibold bold extrabold black') }],
    'font-family': [{ font: ['sans', 'serif', 'mono'] }],
    'font-style': words('italic not-italic'),
    'text-transform': words('uppercase lowercase capitalize normal-case'),
    'text-decoration': words('underline overline line-through no-underline'),
    'decoration-style': [{ decoration: words('solid dashed dotted double wavy') }],
    'decoration-width': [{ decoration: ['auto', 'from-font', isSize] }],
    'decoration-color': [{ decoration: [isColor] }],
    'number-width': words('proportional-nums tabular-nums'),
    'list-position': [{ list: words('inside outside') }],
    'list-style': [{ list: [isAnything] }],

    'background-repeat': [{ bg: ['no-repeat', { repeat: ['', isAnything] }] }],
    'background-size': [{ bg: words('auto cover contain') }],
    'background-position': [
      { bg: words('center top bottom left right top-left top-right bottom-left bottom-right') },
    ],
    'background-image': [
      { bg: ['none', isImage, { linear: [isAnything], radial: ['', isAnything], conic: ['', isAnything] }] },
    ],
    'background-attachment': [{ bg: words('fixed local scroll') }],
    'background-color': [{ bg: ['checkered', isColor] }],
    'object-fit': [{ object: words('contain cover fill none scale-down') }],
    'object-position': [{ object: [isAnything] }],

    'border-collapse': [{ border: words('collapse separate') }],
    'border-style': [{ border: words('solid dashed dotted double hidden none') }],
    'border-width': [{ border: ['', isSize] }],
    ...Object.fromEntries(
      words('x y t r b l').map((side) => [`border-${side}`, [{ [`border-${side}`]: ['', isSize] }]]),
    ),
    'border-color': [{ border: [isColor] }],
    'divide-x': [{ 'divide-x': ['', isSize] }],
    'divide-y': [{ 'divide-y': ['', isSize] }],
    'divide-style': [{ divide: words('solid dashed dotted double hidden none') }],
    'divide-color': [{ divide: [isColor] }],
    'outline-style': [{ outline: words('solid dashed dotted double hidden none') }],
    'outline-width': [{ outline: ['', isSize] }],
    'outline-color': [{ outline: [isColor] }],
    'ring-inset': ['ring-inset'],
    'ring-width': [{ ring: ['', isSize] }],
    'ring-color': [{ ring: [isColor] }],
    ...Object.fromEntries(words('from via to').map((name) => [name, [{ [name]: [isColor] }]])),
    shadow: [{ shadow: ['', isAnything] }],
    'stroke-width': [{ stroke: [isSize] }],
    'stroke-color': [{ stroke: [isColor] }],
  },
  conflictingClassGroups: Object.fromEntries(
    Object.entries(COVERED).map(([name, covered]) => [name, words(covered)]),
  ),
  conflictingClassGroupModifiers: { 'font-size': ['leading'] },
  orderSensitiveModifiers: words(
    '* ** after backdrop before details-content file first-letter first-line marker placeholder selection',
  ),
});
