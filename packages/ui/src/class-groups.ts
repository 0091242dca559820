import type { createTailwindMerge } from 'tailwind-merge';

// Which classes set the same, for `cn`. The library's own table of everything there is takes a window several
// milliseconds of its start. This one holds what components use: `cn.test.ts` names a class that it lacks.

type Config = ReturnType<Parameters<typeof createTailwindMerge>[0]>;

const words = (text: string) => text.split(' ');
const isAnything = () => true;
/** The width of a line or the size of a text, where the same beginning may stand before a colour. */
const isSize = (value: string) => /^(?:[\d.]+$|[[(](?:length:|[\d.]+[a-z%]+[\])]$|calc\())/.test(value);

/** Each of them sets one thing, whatever follows its name. */
const SINGLE = words(
  [
    'p px py pt pr pb pl ps pe m mx my mt mr mb ml ms me space-x space-y gap gap-x gap-y',
    'size w h min-w min-h max-w max-h aspect columns basis grow shrink order z',
    'inset inset-x inset-y top right bottom left start end overflow overflow-x overflow-y overscroll overscroll-x',
    'overscroll-y scroll-m scroll-mx scroll-my scroll-mt scroll-mr scroll-mb scroll-ml scroll-p scroll-px scroll-py',
    'scroll-pt scroll-pr scroll-pb scroll-pl grid-cols grid-rows grid-flow auto-cols auto-rows col row',
    'justify justify-items justify-self items self place-content place-items place-self align',
    'leading tracking line-clamp whitespace break wrap hyphens indent underline-offset',
    'rounded rounded-t rounded-r rounded-b rounded-l rounded-s rounded-e rounded-tl rounded-tr rounded-br rounded-bl',
    'opacity blur backdrop-blur backdrop-saturate fill accent caret outline-offset from via to',
    'transition duration delay ease animate transform origin translate translate-x translate-y rotate scale',
    'cursor select pointer-events touch resize appearance field-sizing will-change contain border-spacing mask',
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
  'place-items': 'items justify-items',
  'place-self': 'self justify-self',
  'font-size': 'leading',
  'line-clamp': 'display overflow',
  truncate: 'overflow overflow-x overflow-y whitespace',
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
    visibility: words('visible invisible collapse'),
    isolation: words('isolate isolation-auto'),
    truncate: ['truncate'],
    'sr-only': ['sr-only'],
    'flex-direction': [{ flex: words('row row-reverse col col-reverse') }],
    'flex-wrap': [{ flex: words('wrap wrap-reverse nowrap') }],
    flex: [{ flex: [isAnything] }],

    'text-align': [{ text: words('left center right justify start end') }],
    'text-wrap': [{ text: words('wrap nowrap balance pretty') }],
    'font-size': [{ text: [...words('xs sm base lg xl 2xl 3xl 4xl 5xl 6xl'), isSize] }],
    'text-color': [{ text: [isAnything] }],
    'font-weight': [{ font: words('thin light normal medium semibold bold extrabold black') }],
    'font-family': [{ font: [isAnything] }],
    'font-style': words('italic not-italic'),
    'text-transform': words('uppercase lowercase capitalize normal-case'),
    'text-decoration': words('underline overline line-through no-underline'),
    'decoration-color': [{ decoration: [isAnything] }],
    'number-width': words('proportional-nums tabular-nums'),
    'list-position': [{ list: words('inside outside') }],
    'list-style': [{ list: [isAnything] }],

    'background-repeat': [{ bg: ['no-repeat', 'repeat'] }],
    'background-size': [{ bg: words('auto cover contain') }],
    'background-position': [{ bg: words('center top bottom left right') }],
    'background-image': [{ bg: ['none', { linear: [isAnything] }] }],
    'background-color': [{ bg: [isAnything] }],
    'object-fit': [{ object: words('contain cover fill none scale-down') }],
    'object-position': [{ object: [isAnything] }],

    'border-collapse': [{ border: words('collapse separate') }],
    'border-style': [{ border: words('solid dashed dotted double hidden none') }],
    'border-width': [{ border: ['', isSize] }],
    ...Object.fromEntries(
      words('x y t r b l').map((side) => [`border-${side}`, [{ [`border-${side}`]: ['', isSize] }]]),
    ),
    'border-color': [{ border: [isAnything] }],
    'divide-x': [{ 'divide-x': ['', isSize] }],
    'divide-y': [{ 'divide-y': ['', isSize] }],
    'divide-color': [{ divide: [isAnything] }],
    'outline-style': [{ outline: words('solid dashed dotted double hidden none') }],
    'outline-width': [{ outline: ['', isSize] }],
    'outline-color': [{ outline: [isAnything] }],
    'ring-inset': ['ring-inset'],
    'ring-width': [{ ring: ['', isSize] }],
    'ring-color': [{ ring: [isAnything] }],
    shadow: [{ shadow: ['', isAnything] }],
  },
  conflictingClassGroups: Object.fromEntries(
    Object.entries(COVERED).map(([name, covered]) => [name, words(covered)]),
  ),
  conflictingClassGroupModifiers: { 'font-size': ['leading'] },
  orderSensitiveModifiers: words(
    '* ** after backdrop before details-content file first-letter first-line marker placeholder selection',
  ),
});
