import { useEffect } from 'react'
import { useUpdateStore } from '../../base/stores/update-store'

/** Looks for an update a while after the start, if the user wants that. */
export function UpdateStep() {
  useEffect(() => void useUpdateStore.getState().init(), [])
  return null
}
