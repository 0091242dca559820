import { useState, type DragEvent } from 'react';

/**
 * Takes files that are dropped on an element. Any other drag stays with what lies below the pointer, as a text that is moved
 * within the text field.
 */
export function useFileDrag(onDrop: (files: File[]) => void) {
  const [isDraggingOver, setIsDraggingOver] = useState(false);

  /** Without this, the browser would open the file in place of the window. */
  const take = (event: DragEvent): boolean => {
    if (!event.dataTransfer.types.includes('Files')) return false;
    event.preventDefault();
    event.stopPropagation();
    return true;
  };

  return {
    isDraggingOver,
    /** For the element itself. */
    dropTarget: {
      onDragEnter: (event: DragEvent) => {
        if (take(event)) setIsDraggingOver(true);
      },
      onDragOver: (event: DragEvent) => void take(event),
      onDragLeave: (event: DragEvent) => {
        // The pointer also leaves each part of the element for the next one.
        const next = event.relatedTarget;
        if (take(event) && !(next instanceof Node && event.currentTarget.contains(next))) {
          setIsDraggingOver(false);
        }
      },
      onDrop: (event: DragEvent) => {
        if (!take(event)) return;
        setIsDraggingOver(false);
        onDrop([...event.dataTransfer.files]);
      },
    },
  };
}
