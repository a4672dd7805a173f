export { deleteStory } from './writes'
