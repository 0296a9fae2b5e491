import { useRef, useState, type DragEvent } from 'react'

/** Handlers for an element on which files can be dropped; `dropping` is true while files are held over it. */
export function useDropZone(onDrop: (files: File[]) => void) {
  const [dropping, setDropping] = useState(false)
  const depth = useRef(0)
  const hasFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes('Files')
  const end = () => {
    depth.current = 0
    setDropping(false)
  }
  return {
    dropping,
    onDragEnter(event: DragEvent) {
      if (!hasFiles(event)) return
      depth.current += 1
      setDropping(true)
    },
    onDragOver(event: DragEvent) {
      if (hasFiles(event)) event.preventDefault()
    },
    onDragLeave() {
      depth.current -= 1
      if (depth.current <= 0) end()
    },
    onDrop(event: DragEvent) {
      if (!hasFiles(event)) return
      event.preventDefault()
      end()
      onDrop([...event.dataTransfer.files])
    },
  }
}
