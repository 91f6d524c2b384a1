/** Case, accents and the shape of quotation marks don't matter: "dong" finds "đồng". */
export const foldSearchText = (text: string): string =>
  text.normalize('NFD').replace(/\p{Mark}/gu, '').replace(/[đĐ]/g, 'd').replace(/[‘’]/g, "'").replace(/[“”]/g, '"').toLowerCase()

export const matchesQuery = (query: string, text: string): boolean => foldSearchText(text).includes(foldSearchText(query))
