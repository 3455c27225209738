import { useEffect, useRef, useState } from 'react'
import type { Material, SpriteMaterial } from '../store/library'

const costumeTime = 300

/** Makes the tile of a chosen sprite show its costumes in turn. It keeps the one that it showed last. */
export function useCostumeCycle(): (material: Material) => void {
  const timer = useRef<number>(undefined)
  const [index, setIndex] = useState(0)
  const next = useRef(index)
  useEffect(() => () => clearInterval(timer.current), [])

  function rotateCostume(material: SpriteMaterial) {
    const { costumes } = material.json!
    next.current = (next.current + 1) % costumes.length
    material.cover_url = costumes[next.current]!.baseLayerMD5
    setIndex(next.current)
  }

  return material => {
    clearInterval(timer.current)
    if (material.type !== 'SPRITE' || (material.json?.costumes.length ?? 0) < 2) return
    rotateCostume(material)
    timer.current = window.setInterval(rotateCostume, costumeTime, material)
  }
}
