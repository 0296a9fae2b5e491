/** No Russian line ends with a short word or a number that belongs to the next word, or begins with a dash. */
export function keepRussianWords<Texts extends object>(texts: Texts): Texts {
  const written = JSON.stringify(texts)
  return JSON.parse(
    written.replaceAll(
      /(?<![а-яё])(?:[авиксоу]|без|для|до|за|из|или|на|не|но|об|от|по|под|при) (?=[^\s"])| (?=—)|(?:\d|count}}) (?=[а-яё])/gi,
      words => `${words.slice(0, -1)}\u00a0`,
    ),
  ) as Texts
}
