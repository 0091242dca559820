// The words of readable session ids.

export const ADJECTIVES = `
  bright calm clear cool crisp fresh gentle golden misty sunny warm wild windy frosty mild soft swift quiet
  silent still azure coral amber jade ruby ivory onyx pearl silver copper bold brave clever eager fair fleet
  grand keen noble proud quick sharp smart steady strong true vivid wise witty zesty broad deep high long
  tall vast wide slim lean agile smooth light airy sleek polished refined pure prime fine neat active brisk
  lively nimble rapid ready spry vital dynamic fluid early first new young alert awake aware focal apt deft
  fit lucid open plain safe snug tidy
`
  .trim()
  .split(/\s+/);

export const NOUNS = `
  canyon cliff coast cove creek delta dune field fjord forest glade glen gorge grove harbor heath hill
  island lagoon lake marsh meadow mesa moor mountain oasis ocean pass peak plain plateau pond prairie ravine
  reef ridge river shore spring stream summit swamp trail valley vista waterfall woods bay beach bluff
  aurora cloud comet cosmos dawn dusk eclipse galaxy halo horizon meteor moon nebula nova orbit pulsar
  quasar rainbow sky star storm sun sunset thunder twilight zenith breeze gust mist frost bear crane crow
  deer dove eagle elk falcon finch fox hawk heron horse lark lion lynx otter owl panther puma raven robin
  salmon seal shark sparrow stag swan tiger trout whale wolf wren badger beaver bison bobcat coyote dolphin
  gecko aspen bamboo birch bloom blossom bonsai branch cedar cherry clover cypress elm fern flower hazel
  holly ivy jasmine laurel leaf lily lotus maple moss oak olive orchid palm pine poplar reed rose sage
  sequoia spruce thistle tulip vine willow amber bronze carbon chrome cobalt copper coral crystal diamond
  ember flint garnet gem glass gold granite iron jade jasper marble nickel obsidian opal pearl quartz ruby
  sand sapphire silver slate steel stone titanium topaz zinc basalt clay cobble pebble boulder brook cascade
  channel current eddy falls flood flow fountain geyser glacier inlet rapids ripple shoal spray surge tide
  torrent wave
`
  .trim()
  .split(/\s+/);
