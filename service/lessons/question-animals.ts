/**
 * Animals that are drawn here, 32 by 32 units, under the names of the icons they stand in for: with the face and the
 * colours of our cat, fox and rabbit.
 */
export const questionAnimals: Record<string, string> = {
  bird: `<g fill="none" stroke-linecap="round" stroke-linejoin="round">
<path d="M13 26v3M10.8 29.5h3.4M19 26v3M17.8 29.5h3.4" stroke="#ffb02e" stroke-width="1.5"/>
<path d="M9 21.5C4 21 1.5 16.5 1.6 11.2c0-1 1.2-1.4 1.9-.7L10 16.5zM23 21.5c5-.5 7.5-5 7.4-10.3 0-1-1.2-1.4-1.9-.7L22 16.5z" fill="#ff6723"/>
<path d="M16 6.5q-.6-3-3-3.8M16 6.5q.2-2.8 2.4-4.2" stroke="#ff6723" stroke-width="1.8"/>
<path d="M16 5.5c6 0 9.5 4.7 9.5 11.3S21.8 27.5 16 27.5 6.5 23.4 6.5 16.8 10 5.5 16 5.5z" fill="#ff822d"/>
<path d="M16 19c4 0 6.3 1.5 6.3 3.7 0 3-2.8 4.8-6.3 4.8s-6.3-1.8-6.3-4.8c0-2.2 2.3-3.7 6.3-3.7z" fill="#ffdea7"/>
<path d="M14.3 14.3h3.4a.7.7 0 0 1 .6 1.1l-1.7 2.3a.8.8 0 0 1-1.2 0l-1.7-2.3a.7.7 0 0 1 .6-1.1z" fill="#ffb02e"/>
<path d="M12 12v1M20 12v1" stroke="#402a32" stroke-width="2"/></g>`,
  turtle: `<g fill="none" stroke-linecap="round" stroke-linejoin="round">
<path d="M27 23.5l3 1.3" stroke="#86d72f" stroke-width="2.4"/><path d="M13.5 24v3.5M24.5 24v3.5" stroke="#86d72f" stroke-width="5"/>
<path d="M8.5 23C8.5 13.5 12.5 8 19 8s10.5 5.5 10.5 15z" fill="#ff822d"/>
<path d="M19.5 12l4 2.5v4.5l-4 2.5-4-2.5v-4.5z" fill="#ffb02e"/>
<path d="M10 23.5h19" stroke="#ffdea7" stroke-width="3"/>
<path d="M9 10.5c4.5 0 7.3 3 7.3 6.7S13.5 23.5 9 23.5s-7.3-2.6-7.3-6.3S4.5 10.5 9 10.5z" fill="#86d72f"/>
<path d="M6.2 15.7v1M11.8 15.7v1" stroke="#402a32" stroke-width="2"/><path d="M7.3 19.3q1.7 1.7 3.4 0" stroke="#402a32"/></g>`,
}
