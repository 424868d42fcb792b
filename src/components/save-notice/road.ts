import { loadSaveKind } from '@/api/saves/kinds'
import { overlays } from '@/platform/overlays'
import { setUpSaves } from '@/utils/saves/saves'
import SaveNotice from './save-notice.vue'

// Comes with the first page that saves, or at the launch when an earlier run left something on the road. From then
// on the notice is there without a line, too.
setUpSaves(loadSaveKind)
overlays.push(SaveNotice)

export { takeUpSaves } from '@/utils/saves/saves'
