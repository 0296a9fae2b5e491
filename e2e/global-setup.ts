import { buildWhenStale } from '../scripts/build'

export default buildWhenStale
