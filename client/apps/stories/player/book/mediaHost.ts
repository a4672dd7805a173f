export { useMediaHost } from '../../content/cdn'
