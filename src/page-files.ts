import type { Component } from 'vue'

/** The file of every page. Their list is long, so it comes after the first page stands. */
export const pageFiles = import.meta.glob<{ default: Component }>('./pages/*/*.vue')
