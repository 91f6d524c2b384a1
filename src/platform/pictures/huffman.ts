/** A Huffman table as JPEG stores it (codes of each length, symbols from short to long) and as an encoder uses it. */
export interface HuffmanTable {
  readonly lengths: readonly number[]
  readonly symbols: readonly number[]
  readonly codes: Uint16Array
  readonly sizes: Uint8Array
}

const LONGEST = 16

/** The best table for symbols that occur this often; JPEG allows codes of up to 16 bits and none of ones only. */
export function buildHuffmanTable(counts: Uint32Array): HuffmanTable {
  const symbols = Array.from(counts.keys())
    .filter((symbol) => counts[symbol] !== 0)
    .sort((a, b) => (counts[b] ?? 0) - (counts[a] ?? 0))
  // The symbol that never occurs gets the last code, the one of ones only, and isn't stored.
  const depths = codeLengths([0, ...symbols.map((symbol) => counts[symbol] ?? 0).reverse()])
  const lengths = limitLengths(depths)
  lengths[lengths.findLastIndex((count) => count > 0)]! -= 1

  const codes = new Uint16Array(256)
  const sizes = new Uint8Array(256)
  let code = 0
  let next = 0
  lengths.forEach((count, index) => {
    for (const symbol of symbols.slice(next, next + count)) {
      codes[symbol] = code++
      sizes[symbol] = index + 1
    }
    next += count
    code <<= 1
  })
  return { lengths, symbols, codes, sizes }
}

/** How many codes have each length, from the weights in rising order. */
function codeLengths(weights: readonly number[]): number[] {
  const nodes = [...weights]
  const parents: number[] = []
  let leaf = 0
  let joined = weights.length
  const takeLightest = (): number => {
    const takesLeaf = leaf < weights.length && (joined >= nodes.length || (nodes[leaf] ?? 0) <= (nodes[joined] ?? 0))
    return takesLeaf ? leaf++ : joined++
  }
  while (weights.length - leaf + (nodes.length - joined) > 1) {
    const pair = [takeLightest(), takeLightest()]
    for (const node of pair) parents[node] = nodes.length
    nodes.push(pair.reduce((sum, node) => sum + (nodes[node] ?? 0), 0))
  }
  const depths: number[] = []
  const counts: number[] = []
  for (let node = nodes.length - 1; node >= 0; node--) {
    const parent = parents[node]
    const depth = parent === undefined ? 0 : (depths[parent] ?? 0) + 1
    depths[node] = depth
    if (node < weights.length) counts[depth] = (counts[depth] ?? 0) + 1
  }
  return Array.from({ length: Math.max(LONGEST + 1, counts.length) }, (_, depth) => counts[depth] ?? 0).slice(1)
}

/** Moves codes that are too long up: a pair of them leaves one behind and splits a shorter code in two. */
function limitLengths(counts: readonly number[]): number[] {
  const lengths = [0, ...counts]
  const add = (length: number, change: number) => (lengths[length] = (lengths[length] ?? 0) + change)
  for (let length = lengths.length - 1; length > LONGEST; length--) {
    while ((lengths[length] ?? 0) > 0) {
      const shorter = lengths.findLastIndex((count, index) => index <= length - 2 && count > 0)
      add(length, -2)
      add(length - 1, 1)
      add(shorter + 1, 2)
      add(shorter, -1)
    }
  }
  return lengths.slice(1, LONGEST + 1)
}
