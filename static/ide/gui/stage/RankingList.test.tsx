// @vitest-environment jsdom
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { RankingList } from './RankingList'

/**
 * Half the default measures in both directions.
 */
const stageSize = { width: 480, height: 360, widthDefault: 960, heightDefault: 720, scale: 0.5 }

/** Each place as it reads, a medal by its name. */
function placesOf(count: number) {
  // Entry 0 is the student's own, with rank 12 because its index is falsy; the others have their
  // index as rank. Entry 2 lacks a value and must read as 0.
  const data = Array.from({ length: count }, (_, index) => ({
    rank: index || 12,
    user_id: index,
    user_name: `学员${index}`,
    user_value: index === 2 ? undefined : index * 10,
  }))
  const list = document.createElement('div')
  list.innerHTML = renderToStaticMarkup(<RankingList data={data} stageSize={stageSize} />)
  // Joins the parts of a place with spaces. The avatar has no text and gives an empty part, hence
  // the two spaces after the rank.
  return [...list.querySelectorAll('.own, li, [class*=own]')].map(place =>
    [...place.children].map(part => part.textContent || part.querySelector('img')?.alt || '').join(' '),
  )
}

test('the student’s own place stands above the others; the first three have medals', () => {
  // Even an empty list shows an own place, filled with the defaults.
  expect(placesOf(0)).toEqual(['99  用户名 0'])
  const stranger = renderToStaticMarkup(<RankingList data={[{ user_id: 1 }]} stageSize={stageSize} />)
  expect(stranger).toMatch(/99.*用户名/)
  expect(placesOf(1)).toEqual(['12  学员0 0'])
  const places = placesOf(30)
  // One own place and 29 others.
  expect(places).toHaveLength(30)
  expect(places.slice(0, 5)).toEqual([
    '12  学员0 0',
    '第1名  学员1 10',
    '第2名  学员2 0',
    '第3名  学员3 30',
    '4  学员4 40',
  ])
})
