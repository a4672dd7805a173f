/**
 * The national vaccination schedules as countries reported them to the WHO, in the order of their Russian names.
 * A country, its three letters in the report and the year; then the ages of each vaccine's doses, in days (d),
 * weeks (w), months (m) and years (y). `12-13y` is a window. The day on which the countries below it were
 * compared with their reports stands on a line of its own. No two years are mixed in one country.
 */
export const VACCINATION_REPORTS = `
2026-08-04
au AUS 2025: dt 12-13y; dtp 2m, 4m, 6m, 18m, 4y; flu 6-59m; hepb birth, 2m, 4m, 6m; hib 2m, 4m, 6m, 18m;
  hpv 12-13y; men 12m, 14-16y; mmr 12m, 18m; pneumo 2m, 4m, 12m; polio 2m, 4m, 6m, 4y; rota 2m, 4m; var
  18m
at AUT 2025: dt 5y, 13-14y; dtp 6w, 3m, 10-11m; flu 6m; hepb 6w, 3m, 10-11m; hib 6w, 3m, 10-11m; hpv 9y;
  men 10-12y; mmr 9m; pneumo 2m, 4m, 11-13m; polio 6w, 3m, 10-11m, 5y, 13-14y; rota 6w, 2m
az AZE 2025: bcg birth; dt 6y; dtp 2m, 3m, 4m, 18m; flu 6m; hepb birth, 2m, 3m, 4m; hib 2m, 3m, 4m; mmr
  12m, 6y; pneumo 2m, 4m, 6m; polio 2m, 3m, 4m, 6m, 18m
dz DZA 2025: bcg birth; dt 11-13y, 16-18y; dtp 2m, 4m, 12m, 6y; hepb birth, 2m, 4m, 12m; hib 2m, 4m, 12m;
  mmr 11m, 18m; pneumo 2m, 4m, 12m; polio 2m, 4m, 12m, 6y
ar ARG 2025: bcg birth; dt 11y; dtp 2m, 4m, 6m, 15-18m, 5y; flu 6-24m; hepa 12m; hepb birth, 2m, 4m, 6m,
  15-18m; hib 2m, 4m, 6m, 15-18m; hpv 11y; men 3m, 5m, 15m, 11y; mmr 1y, 5y; pneumo 2m, 4m, 12m; polio 2m,
  4m, 6m, 5y; rota 2m, 4m; var 15m, 5y; yf 18m, 11y
am ARM 2025: bcg birth; dt 15-16y; dtp 6w, 12w, 18w, 18m, 6y; flu 6m; hepa 15-16y; hepb birth, 6w, 12w,
  18w; hib 6w, 12w, 18w; hpv 14y; men 15-16y; mmr 1y, 4-6y, 15-16y; pneumo 6w, 12w, 18w, 15-16y; polio 6w,
  12w, 18w, 18m, 6y; rota 6w, 16w; var 1y, 4-6y, 15-16y
by BLR 2025: bcg 3-5d; dt 6y, 11y, 16y; dtp 2m, 3m, 4m, 18m; flu 6m; hepb birth, 2m, 3m, 4m; hib 2m, 3m,
  4m; hpv 11y; mmr 1y, 6y; pneumo 2m, 4m, 12m; polio 2m, 3m, 4m, 7y
be BEL 2025: dt 14-16y; dtp 8w, 12w, 16w, 15m, 5-6y; hepb 8w, 12w, 16w, 15m; hib 8w, 12w, 16w, 15m; hpv
  12-14y; men 15m, 15-16y; mmr 12m, 2y; pneumo 8w, 16w, 24w, 12m; polio 8w, 12w, 16w, 15m, 5-6y; rota 8w,
  12w, 16w
bg BGR 2025: bcg birth, 7y; dt 12y, 17y; dtp 6w, 10w, 14w, 16m, 6y; flu 6m; hepb birth, 1m, 6w, 10w, 14w,
  6m; hib 6w, 10w, 14w, 16m; hpv 10-15y; mmr 13m, 12y; pneumo 6w, 14w, 12m; polio 6w, 10w, 14w, 16m, 6y;
  rota 6w, 10-24w, 20-32w
br BRA 2025: bcg 5y; dt 7y; dtp 2m, 4m, 6m, 15m, 4y; flu 6m; hepa 15m; hepb birth, 2m, 4m, 6m, 7y; hib 2m,
  4m, 6m; hpv 9-14y; men 3m, 5m, 12m; mmr 12m, 15m; pneumo 2m, 4m, 12m; polio 2m, 4m, 6m; rota 2m, 4m; var
  15m, 4y; yf 9m, 4-60y
gb GBR 2025: dt 14y; dtp 8w, 12w, 16w, 40m; flu 2-16y; hepb 8w, 12w, 16w; hib 8w, 12w, 16w, 1y; hpv
  12-13y; men 8w, 12w, 1y, 14y; mmr 1y, 40m; pneumo 16w, 1y; polio 8w, 12w, 16w, 40m, 14y; rota 8w, 12w
hu HUN 2025: bcg birth; dt 11y; dtp 2m, 3m, 4m, 18m, 6y; hepb 12y; hib 2m, 3m, 4m, 18m; hpv 12y; mmr 15m,
  11y; pneumo 2m, 4m, 12m; polio 2m, 3m, 4m, 18m, 6y; var 12m, 15m
vn VNM 2025: bcg birth; dt 7y; dtp 2m, 3m, 4m, 18m; hepb birth, 2m, 3m, 4m; hib 2m, 3m, 4m; je 12m, 2y;
  mmr 9m, 18m; polio 2m, 3m, 4m, 5m, 9m; rota 2m, 3m
de DEU 2025: dt 5-6y, 9-16y; dtp 2m, 4m, 11m; hepb 2m, 4m, 11m; hib 2m, 4m, 11m; hpv 9-14y; men 2m, 4m,
  12m, 12-14y; mmr 11m, 15m; pneumo 2m, 4m, 11m; polio 2m, 4m, 11m, 9-16y; rota 6w, 3m, 4m; var 11m, 15m
gr GRC 2025: dt 11-12y; dtp 2m, 4m, 6m, 15-18m, 4-6y; flu 6m; hepa 2-6y; hepb 2m, 4m, 6-18m; hib 2m, 4m,
  6m, 15-18m; hpv 9-11y; men 2m, 4m, 10m, 12-15m, 11-12y; mmr 12-15m, 24-35m; pneumo 2m, 4m, 12m; polio
  2m, 4m, 6-18m, 4-6y, 11-12y; rota 2m, 4m, 6m; var 12-15m, 24-35m
ge GEO 2025: dt 14y; dtp 2m, 3m, 4m, 18m, 5y; flu 6m; hepb birth, 2m, 3m, 4m; hib 2m, 3m, 4m; hpv 10-12y;
  mmr 12m, 5y; pneumo 2m, 4m, 12m; polio 2m, 3m, 4m, 18m, 5y; rota 2m, 3m
dk DNK 2025: dt 5y; dtp 3m, 5m, 12m; hib 3m, 5m, 12m; hpv 12-14y; mmr 15m, 4y; pneumo 3m, 5m, 12m; polio
  3m, 5m, 12m, 5y
eg EGY 2025: bcg birth; dt 7y, 9y; dtp 2m, 4m, 6m, 18m; flu 6m; hepb birth, 2m, 4m, 6m; hib 2m, 4m, 6m;
  men 4y, 6y, 12y, 15y; mmr 12m, 18m; polio birth, 2m, 4m, 6m, 9m, 12m, 18m
il ISR 2022: dt 7y, 13y; dtp 2m, 4m, 6m, 12m; flu 6-59m, 5-18y; hepa 18m, 2y; hepb birth, 1m, 6m; hib 2m,
  4m, 6m, 12m; hpv 13y; mmr 12m, 6y; pneumo 2m, 4m, 12m; polio 2m, 4m, 6m, 12m, 18m, 7y; rota 2m, 4m, 6m;
  var 12m, 6y
in IND 2025: bcg birth; dt 10y, 16y; dtp 6w, 10w, 14w, 16-24m, 5-6y; hepb birth, 6w, 10w, 14w; hib 6w,
  10w, 14w; je 9-12m, 16-24m; mmr 9-12m, 16-24m; pneumo 6w, 14w, 9m; polio birth, 6w, 10w, 14w, 9m,
  16-24m; rota 6w, 10w, 14w
id IDN 2025: dt 7-8y, 9-10y, 15-39y; dtp 2m, 3m, 4m, 18m; hepb birth, 2m, 3m, 4m, 18m; hib 2m, 3m, 4m,
  18m; hpv 11y; je 10m; mmr 9m, 18m, 7y; pneumo 2m, 3m, 12m; polio 1m, 2m, 3m, 4m, 9m; rota 2m, 3m, 4m
iq IRQ 2025: bcg birth; dtp 2m, 4m, 6m, 18m, 4-6y; flu 6m; hepb birth, 2m, 4m, 6m; hib 2m, 4m, 6m; mmr 9m,
  12m, 18m; pneumo 2m, 4m, 6m; polio birth, 2m, 4m, 6m, 18m, 4-6y; rota 2m, 4m, 6m
ie IRL 2025: dt 12-13y; dtp 2m, 4m, 6m, 13m, 4y; flu 6m; hepb 2m, 4m, 6m, 13m; hib 2m, 4m, 6m, 13m; hpv
  12y; men 2m, 4m, 6m, 12m, 13m, 12y; mmr 12m, 4-5y; pneumo 2m, 6m, 13m; polio 2m, 4m, 6m, 13m, 4y; rota
  2m, 4m; var 12m, 4-5y
es ESP 2025: dt 14y; dtp 2m, 4m, 11m, 6y; flu 6-59m; hepa 15m, 2y; hepb 2m, 4m, 11m; hib 2m, 4m, 11m; hpv
  12y; men 2m, 4m, 12m, 12y; mmr 12m, 3-4y; pneumo 2m, 4m, 11m; polio 2m, 4m, 11m, 6y; rota 6w, 4m, 6m;
  var 15m, 3-4y
it ITA 2025: dt 12-18y; dtp 3m, 5m, 11m, 6y; flu 6m; hepa 13-14m, 2y; hepb 3m, 5m, 11m; hib 3m, 5m, 11m;
  hpv 11y; men 3m, 5-6m, 12-15m, 13-15m, 12-18y; mmr 13-15m, 5-6y; pneumo 3m, 5m, 11m; polio 3m, 5m, 11m,
  6y, 12-18y; rota 3m, 5m, 7m; var 13-15m, 5-6y
kz KAZ 2025: bcg birth; dt 16y; dtp 2m, 3m, 4m, 18m, 6y; hepa 2y, 2.5y; hepb birth, 2m, 4m; hib 2m, 3m,
  4m, 18m; hpv 11y, 11.5y; mmr 1y, 6y; pneumo 2m, 4m, 12m; polio 2m, 3m, 4m, 1y, 18m
ca CAN 2025: bcg 1m; dt 4-6y, 11-16y, 15y; dtp 2m, 4m, 6-12m, 18m; flu 6m; hepa 18m; hepb 1m, 2m, 4m,
  6-9m, 18m; hib 2m, 4m, 6-12m, 18m; hpv 9-13y; men 2-18m, 9m, 12m, 11y; mmr 12m, 18m; pneumo 2m, 4m,
  6-12m, 15m, 18m; polio 2m, 4m, 6-12m, 18m, 4-6y; rota 2m, 4m, 6m; var 12-15m, 18m
qa QAT 2025: bcg birth; dt 13-18y; dtp 2m, 4m, 6m, 18m, 4-6y; flu 6m; hepa 12m, 18m; hepb birth, 2m, 4m,
  6m, 18m; hib 2m, 4m, 6m, 18m; hpv 9-14y; mmr 12m, 18m; pneumo 2m, 4m, 6m, 12m; polio 2m, 4m, 6m, 18m,
  4-6y; rota 2m, 4m; var 12m, 18m
cy CYP 2025: dt 11-12y; dtp 2-3m, 4-5m, 6-8m, 18-20m, 4-6y; flu 6m; hepa 2y, 30m; hepb 2-3m, 4-5m, 6-8m;
  hib 2-3m, 4-5m, 6-8m, 18-20m; hpv 9-13y; men 12m, 11-12y; mmr 12-15m, 3-6y; pneumo 2m, 3m, 4m, 5m, 6m,
  11-15m, 12-15m; polio 2-3m, 4-5m, 6-8m, 18-20m, 4-6y; var 12-15m, 4-6y
cn CHN 2025: bcg birth; dt 6y; dtp 3m, 4m, 5m, 18m; hepa 18m, 2y; hepb birth, 1m, 6m; je 8m, 2y, 6y; men
  6m, 9m, 3y, 6y; mmr 8m, 18m; polio 2m, 3m, 4m, 4y
co COL 2025: bcg birth; dengue 9y; dtp 2m, 4m, 6m, 18m, 5y; flu 6-23m; hepa 1y; hepb birth, 2m, 4m, 6m,
  18m, 5y; hib 2m, 4m, 6m, 18m, 5y; hpv 9-17y; mmr 6m, 1y, 18m; pneumo 2m, 4m, 12m; polio 2m, 4m, 6m, 18m,
  5y; rota 2m, 4m; var 1y, 5y; yf 9-12m
cu CUB 2025: bcg birth; dt 6y; dtp 2m, 4m, 6m, 18m; flu 6m; hepb birth, 2m, 4m, 6m, 18m; hib 2m, 4m, 6m,
  18m; hpv 9y; men 3m, 5m; mmr 1y, 6y; pneumo 2m, 4m, 11m; polio 4m, 8m, 1y, 2y, 9y; typh 10y, 13y, 16y
kg KGZ 2025: bcg birth; dt 6y, 11y, 16y; dtp 2m, 3.5m, 5m, 2y; hepb birth, 2m, 3.5m, 5m; hib 2m, 3.5m, 5m;
  hpv 11y; mmr 12m, 2y; pneumo 2m, 5m, 12m; polio 2m, 3.5m, 5m, 9m; rota 2m, 3.5m, 5m
2027-01-01
lv LVA 2023: bcg 2-5d; dt 14y; dtp 2m, 4m, 6m, 12-15m, 7y; flu 6-23m; hepb 2m, 4m, 6m, 12-15m; hib 2m, 4m,
  6m, 12-15m; hpv 12y; mmr 12-15m, 7y; pneumo 2m, 4m, 12-15m; polio 2m, 4m, 6m, 12-15m, 7y; rota 2m, 4m,
  6m; tbe 1-17y; var 12-15m, 7y
lt LTU 2023: bcg 2-3d; dt 15-16y; dtp 2m, 4m, 6m, 18m, 6-7y; flu 6-203m; hepb birth, 1m, 6m; hib 2m, 4m,
  6m, 18m; hpv 11y; men 3m, 5m, 12-15m; mmr 15-16m, 6-7y; pneumo 2m, 4m, 12-15m; polio 2m, 4m, 6m, 18m,
  6-7y; rota 2m, 4m, 6m
lu LUX 2023: dt 15-16y; dtp 2m, 3m, 4m, 13m, 5-6y; hepb 2m, 3m, 13m; hib 2m, 3m, 4m, 13m; hpv 9-14y; men
  13m, 15-16y; mmr 12m, 15-23m; pneumo 2m, 4m, 12m; polio 2m, 3m, 4m, 13m, 5-6y, 15-16y; rota 2m, 3m, 4m;
  var 12m, 15-23m
my MYS 2023: bcg birth; dt 7y; dtp 2m, 3m, 5m, 18m; flu 6m; hepb birth, 2m, 3m, 5m, 18m; hib 2m, 3m, 5m,
  18m; hpv 13y; je 9m, 21m; mmr 6m, 9m, 12m; pneumo 4m, 6m, 15m; polio 2m, 3m, 5m, 18m
mt MLT 2023: dt 14y; dtp 2m, 3m, 4m, 18m; flu 6-59m, 5-16y; hepb 2m, 3m, 4m, 18m; hib 2m, 3m, 4m, 18m; hpv
  12y; men 2m, 3m, 4m, 12m, 13m, 14y; mmr 13m, 3-4y; pneumo 2m, 4m, 12m; polio 2m, 3m, 4m, 18m, 14y
ma MAR 2019: bcg 1m; dtp 2m, 3m, 4m, 18m, 5y; hepb birth, 2m, 3m, 4m; hib 2m, 3m, 4m; mmr 9m, 18m; pneumo
  2m, 4m, 12m; polio 1m, 2m, 3m, 4m, 18m, 5y; rota 2m, 3m, 4m
mx MEX 2023: bcg birth; dt 10y, 15y; dtp 2m, 4m, 6m, 18m, 4y; flu 6-35m, 36-59m; hepb birth, 2m, 4m, 6m,
  18m; hib 2m, 4m, 6m, 18m; hpv 11-13y; mmr 1y, 18-71m; pneumo 2m, 4m, 12m; polio 2m, 4m, 6m, 18m; rota
  2m, 4m
md MDA 2023: bcg 2d; dt 7y, 15y; dtp 2m, 4m, 6m; hepb birth, 2m, 4m, 6m; hib 2m, 4m, 6m; hpv 10y; mmr 12m,
  7y, 15y; pneumo 2m, 4m, 12m; polio 2m, 4m, 6m, 2y, 7y; rota 2m, 4m
mn MNG 2023: bcg birth; dt 7y, 15y; dtp 2m, 3m, 4m; flu 2-5y; hepa 14m, 2y; hepb birth, 2m, 3m, 4m; hib
  2m, 3m, 4m; mmr 9m, 2y; pneumo 2m, 4m, 9m; polio birth, 2m, 3m, 4m, 5m
nl NLD 2023: dt 9y; dtp 3m, 5m, 11m, 4y; hepb 3m, 5m, 11m; hib 3m, 5m, 11m; hpv 10y; men 14m, 14y; mmr
  14m, 9y; pneumo 3m, 5m, 11m; polio 3m, 5m, 11m, 4y, 9y
nz NZL 2023: dt 11-13y; dtp 6w, 3m, 5m, 4y; hepb 6w, 3m, 5m; hib 6w, 3m, 5m, 15m; hpv 11-13y; mmr 12m,
  15m; pneumo 6w, 5m, 12m; polio 6w, 3m, 5m, 4y; rota 6w, 3m; var 15m
no NOR 2023: dt 15y; dtp 3m, 5m, 12m, 7y; hepb 3m, 5m, 12m; hib 3m, 5m, 12m; hpv 12y; mmr 15m, 11y; pneumo
  3m, 5m, 12m; polio 3m, 5m, 12m, 7y, 15y; rota 6w, 3m
ae ARE 2023: bcg birth; dt 15-16y; dtp 2m, 4m, 6m, 18m, 5-6y; flu 6m; hepb birth, 2m, 4m, 6m; hib 2m, 4m,
  6m, 18m; hpv 13y; men 15-16y; mmr 12m, 18m; pneumo 2m, 4m, 6m; polio 2m, 4m, 6m, 18m, 5-6y; rota 2m, 4m;
  var 12m, 5-6y
pe PER 2023: bcg birth; dt 12y; dtp 2m, 4m, 6m, 18m, 4y; flu 6-11m, 1-4y; hepa 15m; hepb birth, 2m, 4m,
  6m; hib 2m, 4m, 6m; hpv 9y; mmr 12m, 18m; pneumo 2m, 4m, 12m; polio 2m, 4m, 6m, 18m, 4y; rota 2m, 4m;
  var 12m; yf 15m
pl POL 2023: bcg birth; dt 6y, 14y; dtp 7-8w, 3-4m, 5-6m, 16-18m; flu 6m; hepb birth, 7-8w, 7m; hib 2m,
  4m, 5-6m, 16-18m; mmr 13-15m, 6y; pneumo 2m, 4m, 13-15m; polio 4m, 5-6m, 16-18m, 6y
pt PRT 2023: dt 10y; dtp 2m, 4m, 6m, 18m, 5y; hepb birth, 2m, 6m; hib 2m, 4m, 6m, 18m; hpv 10y; men 2m,
  4m, 12m; mmr 12m, 5y; pneumo 2m, 4m, 12m; polio 2m, 4m, 6m, 18m, 5y
kr KOR 2023: dt 11-12y; dtp 2m, 4m, 6m, 15-18m, 4-6y; flu 6-107m; hepa 12-23m; hepb 1m, 6m; hib 2m, 4m,
  6m, 12-15m; hpv 12y; je 12-23m, 6y, 12y; mmr 12-15m, 4-6y; pneumo 2m, 4m, 6m, 12-15m; polio 2m, 4m, 6m,
  4-6y; var 12-15m
ro ROU 2023: bcg birth; dt 14y; dtp 2m, 4m, 11m, 6y; flu 6-35m, 3y; hepb birth, 2m, 4m, 11m; hib 2m, 4m,
  11m; hpv 11-18y; mmr 12m, 5y; pneumo 2m, 4m, 11m; polio 2m, 4m, 11m, 6y
sa SAU 2023: bcg 6m; dt 7y; dtp 2m, 4m, 6m, 18m, 4-6y; flu 6-59m, 5y; hepa 18m, 24m; hepb birth, 2m, 4m,
  6m; hib 2m, 4m, 6m, 18m; hpv 11y, 12y; men 9m, 12m; mmr 9m, 12m, 18m, 4-6y; pneumo 2m, 4m, 6m, 12m;
  polio 2m, 4m, 6m, 12m, 18m, 4-6y; rota 2m, 4m, 6m; var 18m, 4-6y
rs SRB 2023: bcg birth; dt 14y; dtp 8w, 14w, 20w, 18m, 7y; hepb birth, 4w, 6m; hib 8w, 14w, 20w, 18m; hpv
  9-19y; mmr 12m, 7y; pneumo 8w, 20w, 18m; polio 8w, 14w, 20w, 18m, 7y
sg SGP 2023: bcg birth; dt 11y; dtp 2m, 4m, 6m, 18m; hepb birth, 2m, 6m; hib 2m, 4m, 6m, 18m; hpv 13y,
  14y; mmr 12m, 15m; pneumo 4m, 6m, 12m; polio 2m, 4m, 6m, 18m, 11y; var 12m, 15m
sk SVK 2023: dt 12y; dtp 2m, 4m, 10m, 5y; flu 6-179m, 15y; hepb 2m, 4m, 10m; hib 2m, 4m, 10m; hpv 12y; mmr
  14m, 4-10y; pneumo 2m, 4m, 10m; polio 2m, 4m, 10m, 5y, 12y
si SVN 2023: dtp 3m, 5m, 11-18m; flu 6-23m, 2-18y; hepb 3m, 5m, 11-18m, 5y, 6y; hib 3m, 5m, 11-18m; hpv
  11y, 12y; mmr 11-18m, 5y; pneumo 3m, 5m, 11-18m; polio 3m, 5m, 11-18m; tbe 1y
us USA 2023: dt 11-12y; dtp 2m, 4m, 6m, 15m, 4y; hepa 12m, 18m; hepb birth, 1m, 2m, 4m, 6m; hib 2m, 4m,
  6m, 12m, 15m; hpv 11-12y; men 11y, 16y; mmr 12m, 4y; pneumo 2m, 4m, 6m, 12m; polio 2m, 4m, 6m, 15m, 4y;
  rota 2m, 4m, 6m; var 12m, 4y
tj TJK 2023: bcg 3-5d; dt 6y; dtp 2m, 3m, 4m, 16-23m; hepb birth, 2m, 3m, 4m; hib 2m, 3m, 4m; mmr 12m, 6y;
  pneumo 2m, 4m, 12m; polio birth, 2m, 3m, 4m, 9m, 12m; rota 2m, 3m
th THA 2023: bcg birth; dt 12y; dtp 2m, 4m, 6m, 1.5y, 4y; flu 6m; hepb birth, 2m, 4m, 6m; hib 2m, 4m, 6m;
  hpv 11y; je 1y, 2.5y; mmr 9m, 1.5y; polio 2m, 4m, 6m, 1.5y, 4y; rota 2m, 4m, 6m
tm TKM 2023: bcg 2-3d, 14y; dt 6y, 15y; dtp 2m, 3m, 4m, 18m; flu 6m; hepa 18m; hepb birth, 2m, 3m, 4m; hib
  2m, 3m, 4m; hpv 9y; mmr 12-15m, 6y; pneumo 2m, 4m, 12m; polio 2-3d, 2m, 3m, 4m, 18m; rota 2m, 3m, 4m
tr TUR 2023: bcg 2m; dt 13y; dtp 2m, 4m, 6m, 18m, 48m; hepa 18m, 24m; hepb birth, 1m, 6m; hib 2m, 4m, 6m,
  18m; mmr 12m, 48m; pneumo 2m, 4m, 12m; polio 2m, 4m, 6m, 18m, 48m; var 12m
uz UZB 2023: bcg 3d; dt 7y; dtp 2m, 3m, 4m, 16m; hepb birth, 2m, 3m, 4m; hib 2m, 3m, 4m; hpv 9y; mmr 12m,
  6y; pneumo 2m, 3m, 12m; polio 2m, 3m, 4m, 9m, 16m, 7y; rota 2m, 3m
ua UKR 2023: bcg 3d; dt 6y; dtp 2m, 4m, 6m, 18m; flu 6m; hepb 1d, 2m, 6m; hib 2m, 4m, 12m; mmr 12m, 6y;
  polio 2m, 4m, 6m, 18m, 6y, 14y
ph PHL 2023: bcg birth; dt 6y, 10y; dtp 6w, 10w, 14w; hepb birth, 6w, 10w, 14w; hib 6w, 10w, 14w; hpv
  9-14y; mmr 9m, 12m, 5-6y, 12-13y; pneumo 6w, 10w, 14w; polio 6w, 10w, 14w, 9m
fi FIN 2023: dt 14-15y; dtp 3m, 5m, 12m, 4y; flu 6-83m; hib 3m, 5m, 12m; hpv 10-12y; mmr 12m, 6y; pneumo
  3m, 5m, 12m; polio 3m, 5m, 12m, 4y; rota 2m, 3m, 5m; tbe 3y; var 18m, 6y
fr FRA 2023: bcg 1-2m; dt 11-13y, 13y; dtp 2m, 4m, 11m, 6y; hepb 2m, 4m, 11m; hib 2m, 4m, 11m; hpv 11-14y;
  men 3m, 5m, 12m; mmr 12m, 18m; pneumo 2m, 4m, 11m; polio 2m, 4m, 11m, 6y, 13y; rota 2m, 3m, 4m; yf 9m
hr HRV 2023: bcg 2d; dt 14y; dtp 2m, 4m, 6m, 18m, 6y; hepb 2m, 4m, 18m; hib 2m, 4m, 6m, 18m; hpv 14y; mmr
  12m, 7y; pneumo 2m, 4m, 12m; polio 2m, 4m, 6m, 18m, 7y, 14y
cz CZE 2023: dt 10y; dtp 3m, 5m, 11m, 5y; hepb 3m, 5m, 11m; hib 3m, 5m, 11m; hpv 13y; mmr 13m, 5y; polio
  3m, 5m, 11m, 10y
cl CHL 2023: bcg birth; dt 6y, 13y; dtp 2m, 4m, 6m, 18m; flu 6-59m, 5-10y; hepa 18m; hepb birth, 2m, 4m,
  6m, 18m; hib 2m, 4m, 6m, 18m; hpv 9y, 10y; men 2m, 4m, 1y; mmr 1y, 36m; pneumo 2m, 4m, 12m; polio 2m,
  4m, 6m, 18m; var 18m, 36m; yf 18m
2026-08-04
ch CHE 2025: dtp 2m, 4m, 12m, 4-7y, 11-15y; hepb 2m, 4m, 12m, 11-15y; hib 2m, 4m, 12m; hpv 11-14y; men 3m,
  5m, 12-18m, 2y, 11-15y; mmr 9m, 12m; pneumo 2m, 4m, 12m; polio 2m, 4m, 12m, 4-7y; rota 2m, 4m; var 9m,
  12m
se SWE 2025: dt 14-16y; dtp 3m, 5m, 12m, 5y; hepb 3m, 5m, 12m; hib 3m, 5m, 12m; hpv 10-11y, 11-12y; mmr
  18m, 6-8y; pneumo 3m, 5m, 12m; polio 3m, 5m, 12m, 5y; rota 6w, 3m, 5m
ee EST 2025: bcg 1-5d; dt 15-16y; dtp 3m, 4.5m, 6m, 2y, 6-7y; flu 6m; hepb 3m, 4.5m, 6m, 2y; hib 3m, 4.5m,
  6m, 2y; hpv 12-14y; mmr 1y, 13y; polio 3m, 4.5m, 6m, 2y, 6-7y; rota 2m, 3m, 4.5m
za ZAF 2025: bcg birth; dt 6y, 12y; dtp 6w, 10w, 14w, 18m; flu 6m; hepb 6w, 10w, 14w, 18m; hib 6w, 10w,
  14w, 18m; hpv 9y; mmr 6m, 12m; pneumo 6w, 14w, 9m; polio birth, 6w, 10w, 14w, 18m; rota 6w, 14w
jp JPN 2025: bcg 5-7m; dt 11y; dtp 2m, 3m, 4m, 1y; hepb 2m, 3m, 7m; hib 2m, 3m, 4m, 1y; hpv 13y; je 3y,
  37m, 4y, 9y; mmr 1y, 5y; pneumo 2m, 3m, 4m, 1y; polio 2m, 3m, 4m, 1y; rota 2m, 3m, 4m; var 12m, 18m
`
