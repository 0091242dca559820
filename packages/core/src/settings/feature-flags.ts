/** What is built but not offered yet. A flag changes only with the code. */
export const FEATURE_FLAGS: { readonly sourceTemplates: boolean; readonly fastMode: boolean } = {
  /** Agents may fill the HTML templates of a source. */
  sourceTemplates: false,
  /** Models that have a faster output are asked for it. */
  fastMode: false,
};
