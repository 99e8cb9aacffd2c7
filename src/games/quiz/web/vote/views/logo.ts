/*
 * Keeps the logo image as one ready template for views to insert.
 */
import { html } from 'lit';

export const logo = html`<img class="logo" src="/img/logo_tramvela.svg" alt="Tramvela Quiz">`;
