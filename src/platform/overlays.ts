import { shallowReactive, type Component } from 'vue'

/** What `App` shows above every page, added by the modules that need it. */
export const overlays = shallowReactive<Component[]>([])
