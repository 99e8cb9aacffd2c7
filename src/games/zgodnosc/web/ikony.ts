import { html, svg, type TemplateResult } from 'lit';

const face = (skin: string, eyes: string, smile: string) => svg`
  <rect x="46.5" y="35" width="7" height="10" fill=${skin} />
  <circle cx="50" cy="28" r="10.5" fill=${skin} />
  <circle cx="46" cy="29" r="1.2" fill=${eyes} /><circle cx="54" cy="29" r="1.2" fill=${eyes} />
  <path d="M46.5 33q3.5 3 7 0" fill="none" stroke=${smile} stroke-width="1.2" stroke-linecap="round" />`;

const GROOM = svg`
  ${face('#eebf98', '#2b1d14', '#8a4a35')}
  <path d="M39.3 28c-2-9 3-13.5 10.7-13.5S62.7 19 60.7 28c-1-3-2-5-3.7-6.3-4 2-10 2.3-14.5 1.3-1.5 1.2-2.5 3-3.2 5z" fill="#2b1d14" />
  <path d="M23 100l3-42c.5-8 8-12 18-15h12c10 3 17.5 7 18 15l3 42z" fill="#111114" />
  <path d="M44 42.5h12L50 72z" fill="#fff" />
  <path d="M44 43l-6 9 4 3-2 3 10 16zM56 43l6 9-4 3 2 3-10 16z" fill="#26262c" />
  <path d="M50 46.5l-5-2.5v5zM50 46.5l5-2.5v5z" fill="#111114" /><circle cx="50" cy="46.5" r="1.4" fill="#111114" />
  <circle cx="50" cy="79" r="1.3" fill="#8b8b93" /><circle cx="50" cy="86" r="1.3" fill="#8b8b93" />
  <circle cx="61" cy="55" r="3.2" fill="#e85d8c" /><circle cx="61" cy="55" r="1.1" fill="#fff" />`;

const BRIDE = svg`
  <path d="M50 13C33 14 27 50 14 100h72C73 50 67 14 50 13z" fill="#fff" opacity=".38" />
  <circle cx="50" cy="13.5" r="5.5" fill="#7a4421" /><circle cx="50" cy="27.5" r="12.2" fill="#7a4421" />
  <path d="M45 44c-6 0-8 2-9.5 9L33 69M55 44c6 0 8 2 9.5 9L67 69" fill="none" stroke="#f2c6a4" stroke-width="5" stroke-linecap="round" />
  <path d="M41 43h18v10H41z" fill="#f2c6a4" />
  ${face('#f2c6a4', '#3b2418', '#b5475f')}
  <path d="M39 28c-1-8 4-12 11-12s12 4 11 12c-5-1-9-4-11-7-2 3-6 6-11 7z" fill="#7a4421" />
  <path d="M43 19l1-4.5 3 2.2 3-4 3 4 3-2.2 1 4.5q-7-2.5-14 0z" fill="#f3d38c" />
  <path d="M40 49q5-3.5 10 1 5-4.5 10-1l-3 15c11 8 18 21 22 36H21c4-15 11-28 22-36z" fill="#fff" />
  <path d="M46 67q-7 14-9 33M50 67v33M54 67q7 14 9 33" fill="none" stroke="#e7dbe1" stroke-width="1.2" />
  <path d="M43 64h14" stroke="#f3d38c" stroke-width="2.4" stroke-linecap="round" />`;

let made = 0;

/** Para w kółkach, czytelna z drugiego końca sali. Wielkość nadaje strona przez `zg-ico`. */
export function ZgIcon(kind: string, extraClasses = ''): TemplateResult {
  const bride = kind === 'bride';
  const clip = `zgc${++made}`;
  return html`
    <svg xmlns="http://www.w3.org/2000/svg" class="zg-ico ${extraClasses}" viewBox="0 0 100 100" aria-hidden="true">
      <clipPath id=${clip}><circle cx="50" cy="50" r="46" /></clipPath>
      <circle cx="50" cy="50" r="47" fill=${bride ? '#c2306a' : '#f6eedd'} stroke=${bride ? '#f3d38c' : '#d9b25e'} stroke-width="4" />
      <g clip-path="url(#${clip})">${bride ? BRIDE : GROOM}</g>
    </svg>`;
}
