/** French sets a blank before some signs and within « »; no line may break there. */
export function keepFrenchSigns<Texts extends object>(texts: Texts): Texts {
  const written = JSON.stringify(texts)
  return JSON.parse(written.replaceAll(/ (?=[:;!?»])|(?<=«) /g, '\u00a0')) as Texts
}
