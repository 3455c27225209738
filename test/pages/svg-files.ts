/** SVG files as web sites and drawing programs write them. */
export const svgFiles: Record<string, string> = {
  'an icon, in em':
    '<svg xmlns="http://www.w3.org/2000/svg" width="1em" height="1em" viewBox="0 0 24 24"><path fill="currentColor" d="M12 2 2 22h20zm0 6 4 10H8z"/></svg>',
  'an icon of lines':
    '<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48" viewBox="0 0 24 24" fill="none" stroke="#e11d48" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"><circle cx="12" cy="12" r="9"/><polyline points="8 12 11 15 16 9"/><line x1="3" x2="21" y1="21" y2="21"/></svg>',
  'a picture that fills its page':
    '<svg xmlns="http://www.w3.org/2000/svg" width="100%" height="100%" viewBox="0 0 120 80"><rect width="100%" height="100%" fill="#fde68a"/><circle cx="50%" cy="50%" r="20%" fill="#dc2626"/></svg>',
  'a sheet in millimetres': `<?xml version="1.0" encoding="UTF-8" standalone="no"?>
<!-- Created with a drawing program -->
<svg width="210mm" height="297mm" viewBox="0 0 210 297" version="1.1" id="svg5" xmlns:sodipodi="http://sodipodi.sourceforge.net/DTD/sodipodi-0.dtd" xmlns="http://www.w3.org/2000/svg" xmlns:svg="http://www.w3.org/2000/svg">
  <sodipodi:namedview id="namedview7" pagecolor="#ffffff" showgrid="false" />
  <defs id="defs2" />
  <g id="layer1" transform="translate(20,30)">
    <rect style="fill:#1fbf7a;stroke:#3a3f5c;stroke-width:2.26458;stroke-dasharray:none" id="rect1" width="120" height="60" x="10" y="20" ry="8" />
    <path style="fill:none;stroke:#ff5c6c;stroke-width:3;stroke-linecap:butt;stroke-opacity:1" d="m 20,120 c 30,-40 60,40 100,0" id="path1" />
  </g>
</svg>`,
  'a square in a wide frame':
    '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="200" viewBox="0 0 100 100"><rect x="5" y="5" width="90" height="90" fill="#4c7dff"/><circle cx="50" cy="50" r="30" fill="#ffd34e"/></svg>',
  'a frame that is filled and cut':
    '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="150" viewBox="0 0 100 100" preserveAspectRatio="xMidYMin slice"><rect width="100" height="100" fill="#bae6fd"/><circle cx="50" cy="40" r="30" fill="#f97316"/></svg>',
  'a stretched one':
    '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="100" viewBox="0 0 100 100" preserveAspectRatio="none"><circle cx="50" cy="50" r="45" fill="#9b6bff"/></svg>',
  'classes and a shifted view box': `<?xml version="1.0" encoding="utf-8"?>
<svg version="1.1" id="图层_1" xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" x="0px" y="0px" width="200px" height="200px" viewBox="-50 -50 100 100" style="enable-background:new -50 -50 100 100;" xml:space="preserve">
<style type="text/css">
	.st0{fill:#FFCB05;stroke:#231F20;stroke-width:3;stroke-miterlimit:10;}
	.st1{fill:#231F20;}
</style>
<circle class="st0" cx="0" cy="0" r="40"/>
<g>
	<circle class="st1" cx="-14" cy="-10" r="5"/>
	<circle class="st1" cx="14" cy="-10" r="5"/>
</g>
</svg>`,
  'a board of a design program':
    '<svg width="160" height="120" viewBox="0 0 160 120" fill="none" xmlns="http://www.w3.org/2000/svg"><g clip-path="url(#clip0_1_2)"><rect width="160" height="120" rx="16" fill="url(#paint0_linear_1_2)"/><circle cx="150" cy="110" r="40" fill="white" fill-opacity="0.6"/><path d="M20 90L60 30L100 90H20Z" fill="#FF5C6C" stroke="white" stroke-width="4"/></g><defs><linearGradient id="paint0_linear_1_2" x1="0" y1="0" x2="160" y2="120" gradientUnits="userSpaceOnUse"><stop stop-color="#4C7DFF"/><stop offset="1" stop-color="#1FBF7A" stop-opacity="0.5"/></linearGradient><clipPath id="clip0_1_2"><rect width="160" height="120" rx="16" fill="white"/></clipPath></defs></svg>',
  'gradients by the size of their shapes':
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 100"><defs><radialGradient id="r" cx="30%" cy="30%" r="70%"><stop offset="0%" stop-color="#fff"/><stop offset="100%" stop-color="#e11d48"/></radialGradient><linearGradient id="l" x1="0" y1="0" x2="0" y2="1" gradientTransform="rotate(10)"><stop offset="0" style="stop-color:#38bdf8"/><stop offset="1" style="stop-color:#1e3a8a"/></linearGradient></defs><circle cx="50" cy="50" r="45" fill="url(#r)"/><rect x="110" y="10" width="80" height="80" style="fill:url(#l)"/></svg>',
  'parts that are shown again':
    '<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="180px" height="90px" viewBox="0 0 180 90"><title>Group</title><defs><path id="path-1" d="M0 0h40v40H0z"/><symbol id="star" viewBox="0 0 10 10"><path d="M5 0 6.5 3.5 10 4 7.5 6.5 8 10 5 8 2 10l.5-3.5L0 4l3.500-.5z"/></symbol></defs><g stroke="none" stroke-width="1" fill="none" fill-rule="evenodd"><g transform="translate(10 20)"><use fill="#1FBF7A" xlink:href="#path-1"/><use fill="#FF8FC7" xlink:href="#path-1" x="50"/></g></g><use href="#star" x="110" y="10" width="60" height="60" fill="#f59e0b"/></svg>',
  'a drawn graph':
    '<?xml version="1.0"?><svg width="62pt" height="116pt" viewBox="0.00 0.00 62.00 116.00" xmlns="http://www.w3.org/2000/svg"><g id="graph0" class="graph" transform="scale(1 1) rotate(0) translate(4 112)"><polygon fill="white" stroke="transparent" points="-4,4 -4,-112 58,-112 58,4 -4,4"/><ellipse fill="none" stroke="black" cx="27" cy="-90" rx="27" ry="18"/><text text-anchor="middle" x="27" y="-86.3" font-family="Times,serif" font-size="14.00">a</text><path fill="none" stroke="black" d="M27,-71.7C27,-63.98 27,-54.71 27,-46.11"/><polygon fill="black" stroke="black" points="30.5,-46.1 27,-36.1 23.5,-46.1 30.5,-46.1"/></g></svg>',
  'neither size nor view box':
    '<svg xmlns="http://www.w3.org/2000/svg"><ellipse cx="90" cy="60" rx="70" ry="40" fill="#84cc16"/><rect x="40" y="90" width="100" height="12"/></svg>',
  'only a size':
    '<svg xmlns="http://www.w3.org/2000/svg" width="120" height="90"><rect x="10" y="10" width="100" height="70" fill="#fb923c" opacity=".5"/><g opacity=".5"><circle cx="45" cy="45" r="25"/><circle cx="70" cy="45" r="25"/></g></svg>',
  'a greeting':
    '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="120" viewBox="0 0 300 120"><rect width="300" height="120" fill="#fef3c7"/><text x="150" y="60" text-anchor="middle" font-family="Arial, sans-serif" font-size="32" font-weight="bold" fill="#b45309">Happy  jumping\n day</text><text x="20" y="100" style="font-size:20px">你好，gypsy!</text></svg>',
  'lines of text': `<svg xmlns="http://www.w3.org/2000/svg" width="240" height="140" viewBox="0 0 240 140">
  <text x="20" y="40" font-size="24" fill="#3a3f5c">
    <tspan x="20" dy="0">First line</tspan>
    <tspan x="20" dy="36" fill="#ff5c6c">second <tspan font-weight="bold">bold</tspan></tspan>
    <tspan x="40" dy="36">third</tspan>
  </text>
</svg>`,
  'things beside the sheet':
    '<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100" viewBox="0 0 100 100"><rect x="-60" y="20" width="40" height="40" fill="red"/><circle cx="100" cy="50" r="40" fill="#22c55e"/><rect x="10" y="10" width="30" height="80" fill="#2563eb"/></svg>',
  'every element with its prefix':
    '<s:svg xmlns:s="http://www.w3.org/2000/svg" width="120" height="80" viewBox="0 0 120 80"><s:g fill="#0891b2"><s:rect x="10" y="10" width="50" height="60"/><s:circle cx="90" cy="40" r="20"/></s:g></s:svg>',
  'a picture in a picture':
    '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100" viewBox="0 0 200 100"><svg x="100" y="0" width="100" height="100" viewBox="0 0 10 10"><circle cx="5" cy="5" r="4" fill="#db2777"/></svg><rect x="10" y="10" width="60" height="60" transform="rotate(15 40 40)" fill="#14b8a6"/></svg>',
  'a pattern':
    '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100" viewBox="0 0 200 100"><defs><pattern id="p" width="10" height="10" patternUnits="userSpaceOnUse"><rect width="5" height="5" fill="#f43f5e"/></pattern></defs><rect x="10" y="10" width="70" height="70" fill="url(#p)" stroke="#000"/><line x1="100" y1="50" x2="150" y2="50" stroke="#000" stroke-width="4"/></svg>',
  'a badge':
    '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="20" role="img"><linearGradient id="s" x2="0" y2="100%"><stop offset="0" stop-color="#bbb" stop-opacity=".1"/><stop offset="1" stop-opacity=".1"/></linearGradient><clipPath id="r"><rect width="90" height="20" rx="3" fill="#fff"/></clipPath><g clip-path="url(#r)"><rect width="37" height="20" fill="#555"/><rect x="37" width="53" height="20" fill="#4c1"/><rect width="90" height="20" fill="url(#s)"/></g><g fill="#fff" text-anchor="middle" font-family="Verdana,Geneva,DejaVu Sans,sans-serif" text-rendering="geometricPrecision" font-size="110"><text aria-hidden="true" x="195" y="150" fill="#010101" fill-opacity=".3" transform="scale(.1)" textLength="270">build</text><text x="195" y="140" transform="scale(.1)" fill="#fff" textLength="270">build</text><text x="625" y="140" transform="scale(.1)" fill="#fff" textLength="430">passing</text></g></svg>',
  'letters in a circle':
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><circle cx="50" cy="50" r="48" fill="#0f766e"/><text x="50%" y="50%" dominant-baseline="middle" text-anchor="middle" fill="white" font-size="40" font-family="sans-serif">Ag</text></svg>',
  'a face':
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 36 36"><path fill="#FFCC4D" d="M36 18c0 9.941-8.059 18-18 18S0 27.941 0 18 8.059 0 18 0s18 8.059 18 18"/><ellipse fill="#664500" cx="11.5" cy="12.5" rx="2.5" ry="5.500"/><ellipse fill="#664500" cx="24.5" cy="12.5" rx="2.5" ry="5.5"/><path fill="#664500" d="M18 22c-3.623 0-6.027-.422-9-1-.679-.131-2 0-2 2 0 4 4.595 9 11 9 6.404 0 11-5 11-9 0-2-1.321-2.132-2-2-2.973.578-5.377 1-9 1z"/><path fill="#FFF" d="M9 23s3 1 9 1 9-1 9-1-2 4-9 4-9-4-9-4z"/></svg>',
  'turned and scaled groups':
    '<svg xmlns="http://www.w3.org/2000/svg" width="4cm" height="4cm" viewBox="0 0 400 400"><g transform="translate(200,200) rotate(30) scale(1.5)" stroke="#111827" stroke-width="10" fill="#a78bfa"><rect x="-60" y="-60" width="120" height="120" stroke-dasharray="30 10"/><g transform="scale(.5)"><circle r="50" fill="#facc15"/></g></g></svg>',
  'a mask':
    '<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100"><defs><mask id="m"><rect width="100" height="100" fill="white"/><circle cx="50" cy="50" r="20" fill="black"/></mask></defs><rect width="100" height="100" rx="10" fill="#0ea5e9" mask="url(#m)"/></svg>',
  'a soft shadow':
    '<svg xmlns="http://www.w3.org/2000/svg" width="140" height="120" viewBox="0 0 140 120" fill="none"><g filter="url(#filter0_d)"><rect x="20" y="16" width="100" height="80" rx="12" fill="#fff"/></g><defs><filter id="filter0_d" x="10" y="10" width="120" height="100" filterUnits="userSpaceOnUse" color-interpolation-filters="sRGB"><feFlood flood-opacity="0" result="BackgroundImageFix"/><feColorMatrix in="SourceAlpha" type="matrix" values="0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 127 0" result="hardAlpha"/><feOffset dy="4"/><feGaussianBlur stdDeviation="5"/><feColorMatrix type="matrix" values="0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0.4 0"/><feBlend mode="normal" in2="BackgroundImageFix" result="effect1_dropShadow"/><feBlend mode="normal" in="SourceGraphic" in2="effect1_dropShadow" result="shape"/></filter></defs></svg>',
  arrows:
    '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100" viewBox="0 0 100 50"><defs><marker id="a" markerWidth="10" markerHeight="7" refX="0" refY="3.5" orient="auto"><polygon points="0 0, 10 3.5, 0 7"/></marker></defs><g transform="translate(10 5)" opacity=".5"><line x1="0" y1="20" x2="50" y2="20" stroke="#000" stroke-width="2" marker-end="url(#a)"/></g><rect width="20" height="10" fill="#f43f5e"/></svg>',
  'a board cut by a mask':
    '<svg width="120" height="80" viewBox="0 0 120 80" fill="none" xmlns="http://www.w3.org/2000/svg"><mask id="mask0" style="mask-type:alpha" maskUnits="userSpaceOnUse" x="0" y="0" width="120" height="80"><rect width="120" height="80" rx="20" fill="#D9D9D9"/></mask><g mask="url(#mask0)"><rect width="120" height="80" fill="#22d3ee"/><circle cx="110" cy="70" r="30" fill="#0f172a"/></g></svg>',
}
