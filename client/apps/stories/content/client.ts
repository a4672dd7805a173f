/** Everything the screens ask of the stories service. */

export { cachedStory, cachedStyles, clearStoryCache, forgetCachedStory } from './copies'
export { ageInYears, localDayKey, storyAge } from './days'
export { storyErrorText } from './errorText'
export * from './links'
export {
  cachedLibrary,
  fetchAudioFile,
  fetchCast,
  fetchLibrary,
  fetchMarks,
  fetchMyStories,
  fetchStory,
  fetchStoryLangs,
  fetchStyles,
  fetchVoiceAsk,
  fetchWorld,
  isNotFound,
} from './reads'
export { withRetry } from './retry'
export * from './tales'
export * from './writes'
