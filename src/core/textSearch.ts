/** Case, accents and the shape of quotation marks don't matter: "dong" finds "đồng". */
const fold = (text: string): string =>
  text.normalize('NFD').replace(/\p{Mark}/gu, '').replace(/[đĐ]/g, 'd').replace(/[‘’]/g, "'").replace(/[“”]/g, '"').toLowerCase()

export const matchesQuery = (query: string, text: string): boolean => fold(text).includes(fold(query))
