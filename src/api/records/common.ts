/** 1 or 0. */
export type Flag = number

/** A page of a list; `total` counts every page. */
export interface PagedList<T> {
  list: T[]
  total: number
}

export interface Paging {
  page?: number
  pageSize?: number
}

/** A record's id with its name, as dictionaries hold it. */
export interface Named {
  id: number
  name: string
}

/** Epoch seconds; 0 is none. */
export interface TimeRange {
  startDate?: number
  endDate?: number
}

/** A region and what lies in it: province, city, district. */
export interface Region {
  name: string
  children?: Region[]
}

export interface Category extends Named {
  status?: Flag
  children?: Category[]
}
